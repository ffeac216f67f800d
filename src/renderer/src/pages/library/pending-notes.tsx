import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { Select } from "@renderer/kit/select";
import type { ContentLibrary } from "@shared/content/types";
import { FileText } from "lucide-react";
import { useTranslation } from "react-i18next";
import { destinationChoices } from "./store-choices";
import type { Library } from "./use-library";

interface PendingNotesProps extends Pick<Library, "busy" | "change"> {
  library: ContentLibrary;
}

/** Notes of older versions that found no workspace by themselves. */
export function PendingNotes({ library, busy, change }: PendingNotesProps) {
  const { t } = useTranslation();
  const { pending } = library.migration;
  const destinations = [
    { value: "", label: t("contentLibrary.chooseDestination") },
    ...destinationChoices(library.workspaces, t),
  ];
  return (
    <section className="my-6">
      <Head title={t("contentLibrary.migrationPending")} />
      <Items>
        {pending.map(({ id, title, error }) => (
          <Item
            key={id}
            icon={FileText}
            title={title}
            actions={
              <Select
                short
                aria-label={t("contentLibrary.destination")}
                disabled={busy}
                value=""
                options={destinations}
                onChange={(workspaceId) =>
                  workspaceId && change(() => oruDesktop.content.migrate(id, workspaceId))
                }
              />
            }
          >
            <span className="small quiet">{t("contentLibrary.failed", { code: error })}</span>
          </Item>
        ))}
      </Items>
    </section>
  );
}
