import { closeCreation, useOpenCreation } from "@renderer/creation/open-creation";
import { ExtensionUiDialog, NotifyToast } from "@renderer/engine/extension-ui-dialog";
import { FaultGuard } from "@renderer/kit/fault-guard";
import { dialogOnDemand, onDemand } from "@renderer/kit/on-demand";
import { closeReference, useReferencePreview } from "@renderer/references/previewed-reference";
import type { AppState } from "@renderer/store/app-state";
import { useAppStore } from "@renderer/store/app-store";
import { isGlobalWorkflowOpen } from "@renderer/store/interface/workflow-slice";
import type { ComponentType } from "react";
import { AppConfirmDialog } from "../app-confirm-dialog";

export const OpenCreationDialog = dialogOnDemand(
  async () => (await import("@renderer/creation/open-creation-dialog")).OpenCreationDialog,
);
const ReferenceDialog = onDemand(
  async () => (await import("@renderer/references/reference-dialog")).ReferenceDialog,
  "line",
);
const RecordDetails = onDemand(
  async () => (await import("@renderer/records/zol-record-details")).ZolRecordDetails,
);

interface DialogEntry {
  Dialog: ComponentType<{ onClose(): void }>;
  isOpen(state: AppState): boolean;
  close(state: AppState): void;
}

/** The dialogs that the store opens. Each is drawn only while it is open. */
const DIALOGS: Record<string, DialogEntry> = {
  workflows: {
    Dialog: dialogOnDemand(
      async () => (await import("@renderer/workflows/workflow-navigator")).WorkflowNavigator,
    ),
    isOpen: (state) => state.workflowPanelOpen && !isGlobalWorkflowOpen(state),
    close: (state) => state.setWorkflowPanelOpen(false),
  },
  storedConversation: {
    Dialog: dialogOnDemand(
      async () => (await import("@renderer/chat/stored-conversation")).StoredConversation,
    ),
    isOpen: (state) => state.storedConversation !== null,
    close: (state) => state.closeStoredConversation(),
  },
  notePicker: {
    Dialog: dialogOnDemand(async () => (await import("@renderer/search/note-picker")).NotePicker),
    isOpen: (state) => state.notePickerOpen,
    close: (state) => state.setNotePickerOpen(false),
  },
  pageCapture: {
    Dialog: dialogOnDemand(
      async () => (await import("@renderer/pages/library/page-capture-dialog")).PageCaptureDialog,
    ),
    isOpen: (state) => state.noteDraft !== null,
    close: (state) => state.clearNoteDraft(),
  },
  taskLauncher: {
    Dialog: dialogOnDemand(async () => (await import("@renderer/tasks/task-launcher")).TaskLauncher),
    isOpen: (state) => state.taskLauncherOpen,
    close: (state) => state.setTaskLauncherOpen(false),
  },
  linkedTask: {
    Dialog: dialogOnDemand(
      async () => (await import("@renderer/linked-tasks/linked-task-dialog")).LinkedTaskDialog,
    ),
    isOpen: (state) => state.linkedTaskDialog !== null,
    close: (state) => state.setLinkedTaskDialog(null),
  },
  palette: {
    Dialog: dialogOnDemand(async () => (await import("@renderer/commands/command-palette")).CommandPalette),
    isOpen: (state) => state.commandPaletteOpen,
    close: (state) => state.setCommandPalette(false),
  },
  search: {
    Dialog: dialogOnDemand(async () => (await import("@renderer/search/workspace-search")).WorkspaceSearch),
    isOpen: (state) => state.workspaceSearchOpen,
    close: (state) => state.setWorkspaceSearch(false),
  },
};

export function GlobalDialogs() {
  return (
    <>
      <Questions />
      {Object.entries(DIALOGS).map(([name, entry]) => (
        <DialogSlot key={name} {...entry} />
      ))}
      <RecordCreation />
      <ReferenceOverlay />
    </>
  );
}

function DialogSlot({ Dialog, isOpen, close }: DialogEntry) {
  return useAppStore(isOpen) && <Dialog onClose={() => close(useAppStore.getState())} />;
}

/** Somebody waits for these answers, so they come with the first script, and one that can't be drawn is declined. */
function Questions() {
  const question = useAppStore((state) => state.extensionUiRequest);
  const notice = useAppStore((state) => state.extensionNotify);
  const confirmation = useAppStore((state) => state.confirmRequest);
  const { dismissExtensionUi, dismissExtensionNotify, resolveConfirm } = useAppStore.getState();
  return (
    <>
      <FaultGuard shape="dialog" resetKey={question} onClose={dismissExtensionUi}>
        <ExtensionUiDialog />
      </FaultGuard>
      <FaultGuard shape="line" resetKey={notice} onClose={dismissExtensionNotify}>
        <NotifyToast />
      </FaultGuard>
      <FaultGuard shape="dialog" resetKey={confirmation} onClose={() => resolveConfirm(false)}>
        <AppConfirmDialog />
      </FaultGuard>
    </>
  );
}

function RecordCreation() {
  const { creation } = useOpenCreation();
  return creation && <OpenCreationDialog creation={creation} onClose={closeCreation} />;
}

/** One panel for each target, so that the next one starts afresh. */
function ReferenceOverlay() {
  const { reference } = useReferencePreview();
  return (
    reference && (
      <ReferenceDialog
        key={JSON.stringify(reference)}
        reference={reference}
        recordDetails={(workspaceId, record) => (
          <RecordDetails workspaceId={workspaceId} reference={record} hideTitle />
        )}
        onClose={closeReference}
      />
    )
  );
}
