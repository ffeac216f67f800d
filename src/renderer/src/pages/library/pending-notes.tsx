import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { Select, type SelectProps } from "@renderer/kit/select";
import { useTypedChoice } from "@renderer/kit/use-typed-choice";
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
              <Destination
                options={destinations}
                disabled={busy}
                onChoose={(workspaceId) => change(() => oruDesktop.content.migrate(id, workspaceId))}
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

interface DestinationProps extends Pick<SelectProps<string>, "options" | "disabled"> {
  onChoose(workspaceId: string): void;
}

function Destination({ onChoose, ...select }: DestinationProps) {
  const { t } = useTranslation();
  return (
    <Select
      short
      aria-label={t("contentLibrary.destination")}
      {...select}
      {...useTypedChoice("", onChoose)}
    />
  );
}
