/*
 * Lists import batches under a heading with their count, each with its start time, its number of
 * files and whether it is still being extracted or waits for review. Clicking one hands its ID and
 * the workspace's to the intake store's `open`.
 */
import { useFileIntake } from "@renderer/intake/file-intake";
import { Disclosure } from "@renderer/kit/disclosure";
import { Item, Items } from "@renderer/kit/item";
import { localTime } from "@renderer/util/local-time";
import type { IntakeBatch } from "@shared/intake/intake-batch";
import { Inbox } from "lucide-react";
import { useTranslation } from "react-i18next";

/** The way back into imports that were begun and not finished. */
export function PendingImports({ workspaceId, batches }: { workspaceId: string; batches: IntakeBatch[] }) {
  const { t, i18n } = useTranslation();
  const open = useFileIntake((state) => state.open);
  // The section starts open. It has no text for an empty list, so the caller should draw it only
  // when there are batches, as the files panel does.
  return (
    <Disclosure className="mb-4" title={t("intake.pending", { count: batches.length })} defaultOpen>
      <Items>
        {batches.map(({ id, createdAt, active, items }) => (
          <Item
            key={id}
            icon={Inbox}
            title={`${localTime(createdAt, i18n.language)} · ${t("intake.fileCount", { count: items.length })}`}
            beside={
              <span className="small quiet ml-auto flex-none">
                {t(active ? "intake.extracting" : "intake.review")}
              </span>
            }
            onOpen={() => open({ workspaceId, batchId: id })}
          />
        ))}
      </Items>
    </Disclosure>
  );
}
