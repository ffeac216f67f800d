import { enterWorkspace, openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { LinkButton } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { followReference } from "@renderer/references/follow-reference";
import { useAppStore } from "@renderer/store/app-store";
import type { CopilotMessage, CopilotRead } from "@shared/assistant/copilot";
import { zolRecordReference } from "@shared/content/workspace-references";
import type { TextKey } from "@shared/i18n/translate";
import { useTranslation } from "react-i18next";

const READ_KEYS = new Map<string, TextKey>([
  ["library", "travelLibrary.title"],
  ["destination", "destinations.destination"],
  ["schema", "sefa.reads.schema"],
  ["search", "sefa.reads.search"],
  ["record", "sefa.reads.record"],
  ["query", "sefa.reads.query"],
  ["content", "sefa.reads.content"],
  ["pages", "sefa.reads.pages"],
  ["file", "sefa.reads.file"],
  ["view", "sefa.reads.view"],
  ["comms-list", "changes.comms"],
]);

/** The conversation comes along to other workspaces than the one in which this was read, and outlives that one. */
async function open({ workspaceId, reference }: CopilotRead, project: string): Promise<void> {
  if (!reference || !(await enterWorkspace(workspaceId))) return;
  const isThere = useAppStore.getState().activeWorkspace?.id === workspaceId;
  if (isThere && reference.authority === "zol")
    await openWorkspaceRecord(workspaceId, project, zolRecordReference(reference));
  else await followReference(reference);
}

/** What was read for the answer to a message, each with the way there. */
export function SourceReads({ message }: { message: CopilotMessage }) {
  const { t } = useTranslation();
  const { reads = [], readsTruncated, surface } = message;
  if (reads.length === 0) return null;
  return (
    <Disclosure variant="slight" className="mt-2" title={t("sefa.readSources", { count: reads.length })}>
      <ul className="small grid gap-1 pl-4">
        {reads.map((read) => {
          const title = read.title || t(READ_KEYS.get(read.operation) ?? "sefa.reads.source");
          return (
            <li key={`${read.at} ${read.operation} ${read.title}`} className="wrap-anywhere">
              {read.reference ? (
                <LinkButton className="text-left" onClick={() => open(read, surface?.project ?? "")}>
                  {title}
                </LinkButton>
              ) : (
                <span className="quiet">{title}</span>
              )}
            </li>
          );
        })}
      </ul>
      {readsTruncated && <p className="small quiet mt-1 pl-4">{t("sefa.readsLimited")}</p>}
    </Disclosure>
  );
}
