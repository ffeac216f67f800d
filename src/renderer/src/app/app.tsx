import { CreationDialogContext } from "@renderer/creation/open-creation";
import { FileIntakeHost } from "@renderer/intake/file-intake-host";
import { copyAsMarked } from "@renderer/kit/copy-as-marked";
import { FaultGuard } from "@renderer/kit/fault-guard";
import { onDemand } from "@renderer/kit/on-demand";
import { returnFocusAfterWork } from "@renderer/kit/return-focus";
import { keepDoubleClicksTogether } from "@renderer/kit/second-click";
import { TooltipLayer } from "@renderer/kit/tooltip";
import { LastReadsProvider } from "@renderer/records/last-reads-provider";
import { useNotePickerShortcut, useSearchShortcut, useStopKey } from "@renderer/shortcuts/fixed-keys";
import { useShortcutDispatcher } from "@renderer/shortcuts/use-shortcut-dispatcher";
import { useAppStore } from "@renderer/store/app-store";
import { hasNoWorkspace } from "@renderer/store/interface/visibility";
import { dragAsCopy } from "@renderer/util/drag-as-copy";
import { readNumberCommas } from "@renderer/util/number-commas";
import { readOneLineTexts } from "@renderer/util/one-line-texts";
import { onFormsTyped } from "@renderer/util/open-forms";
import { pasteDates } from "@renderer/util/pasted-dates";
import { undoInPlace } from "@renderer/util/undo-in-place";
import { useEffect } from "react";
import { discardReported } from "./discard-reported";
import { useFrameDue } from "./first-view";
import { AssistantFrame } from "./layout/assistant-frame";
import { FallbackContextMenu } from "./layout/fallback-context-menu";
import { OpenCreationDialog } from "./layout/global-dialogs";
import { WindowLayout } from "./layout/window-layout";
import { letGoOfButtons } from "./let-go-of-buttons";
import { UnopenedLink } from "./unopened-link";
import { useFolderDrop } from "./use-folder-drop";
import { useInitialize } from "./use-initialize";
import { useMenuActions } from "./use-menu-actions";
import { useOruEvents } from "./use-oru-events";

const WorkspaceWelcome = onDemand(
  async () => (await import("@renderer/frame/welcome/workspace-welcome")).WorkspaceWelcome,
);

export function App() {
  // The subscriptions must stand before the start-up asks for anything, and the fixed keys before the dispatcher.
  useOruEvents();
  useMenuActions();
  useInitialize();
  useNotePickerShortcut();
  useSearchShortcut();
  useStopKey();
  useShortcutDispatcher();
  useEffect(readNumberCommas, []);
  useEffect(readOneLineTexts, []);
  useEffect(undoInPlace, []);
  useEffect(copyAsMarked, []);
  useEffect(dragAsCopy, []);
  useEffect(pasteDates, []);
  useEffect(returnFocusAfterWork, []);
  useEffect(keepDoubleClicksTogether, []);
  useEffect(letGoOfButtons, []);
  useEffect(() => onFormsTyped((formTyped) => useAppStore.setState({ formTyped })), []);
  useEffect(() => oruDesktop.ui.onEditsDiscarded(discardReported), []);
  const { isDraggingFolder } = useFolderDrop();
  const welcoming = useAppStore(hasNoWorkspace);
  if (!useFrameDue()) return null;

  return (
    <LastReadsProvider>
      <CreationDialogContext value={OpenCreationDialog}>
        <FaultGuard>
          {welcoming ? (
            <WorkspaceWelcome />
          ) : (
            <AssistantFrame>
              <WindowLayout isDraggingFolder={isDraggingFolder} />
            </AssistantFrame>
          )}
        </FaultGuard>
        {!welcoming && <FileIntakeHost />}
        <UnopenedLink />
        <FallbackContextMenu />
        <TooltipLayer />
      </CreationDialogContext>
    </LastReadsProvider>
  );
}
