import { CommandPalette } from "@renderer/commands/command-palette";
import { ExtensionUiDialog } from "@renderer/engine/extension-ui-dialog";
import { NotBuiltDialog } from "@renderer/kit/not-built";
import { NotePicker } from "@renderer/search/note-picker";
import { WorkspaceSearch } from "@renderer/search/workspace-search";
import { useAppStore } from "@renderer/store/app-store";
import { isGlobalWorkflowOpen } from "@renderer/store/interface/visibility";
import { useTranslation } from "react-i18next";
import { AppConfirmDialog } from "../app-confirm-dialog";

/** Each shows itself from its own state. */
export function GlobalDialogs() {
  return (
    <>
      <ExtensionUiDialog />
      <AppConfirmDialog />
      <NotePicker />
      <CommandPalette />
      <WorkspaceSearch />
      <UnbuiltDialogs />
    </>
  );
}

/** What the user can ask for although it doesn't exist yet. */
function UnbuiltDialogs() {
  const { t } = useTranslation();
  const launcherOpen = useAppStore((state) => state.taskLauncherOpen);
  const linkedTaskView = useAppStore((state) => state.linkedTaskDialog?.view);
  const workflowsDocked = useAppStore((state) => state.workflowPanelOpen && !isGlobalWorkflowOpen(state));
  const { setTaskLauncherOpen, setLinkedTaskDialog, setWorkflowPanelOpen } = useAppStore.getState();

  if (launcherOpen)
    return <NotBuiltDialog name={t("calm.newTask")} onClose={() => setTaskLauncherOpen(false)} />;
  if (linkedTaskView) {
    const name = t(linkedTaskView === "start" ? "repoSets.start.title" : "repoSets.edit.newTitle");
    return <NotBuiltDialog name={name} onClose={() => setLinkedTaskDialog(null)} />;
  }
  return (
    workflowsDocked && (
      <NotBuiltDialog name={t("calm.workflows")} onClose={() => setWorkflowPanelOpen(false)} />
    )
  );
}
