/*
 * Shows a workspace's changes in a collapsible section, with the list's code loaded on demand.
 */
import { Disclosure } from "@renderer/kit/disclosure";
import { onDemand } from "@renderer/kit/on-demand";
import { useTranslation } from "react-i18next";

export const ChangeList = onDemand(
  async () => (await import("@renderer/changes/workspace-changes")).WorkspaceChanges,
);

/** What the assistant proposes, within reach of other work. */
export function OtherChanges({ workspaceId }: { workspaceId: string }) {
  const { t } = useTranslation();
  // The key gives each workspace a new section, so that no state carries over from another.
  return (
    <Disclosure key={workspaceId} title={t("advisorWork.otherDrafts")}>
      <ChangeList workspaceId={workspaceId} />
    </Disclosure>
  );
}
