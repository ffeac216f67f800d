/*
 * Composes the window: the update banner on top, then a row with sidebar and main column, then the
 * status bar and the dialogs. The store supplies the wanted view, the active workspace and whether
 * the sidebar is open, while `useRoomForPreview` tells from the measured width what has to lie
 * over the page. Together they decide which backdrops are drawn and whether the main column takes
 * input. The rename and ship dialogs hang on local state: a child sets the workspace, and closing
 * sets it back to null.
 */
import { ChatToolRail } from "@renderer/chat/chat-tool-rail";
import { WorkspaceSidebar } from "@renderer/frame/sidebar/workspace-sidebar";
import { cx } from "@renderer/kit/class-names";
import { DropOverlay } from "@renderer/kit/drop-overlay";
import { FaultGuard } from "@renderer/kit/fault-guard";
import { dialogOnDemand, onDemand, useOnceLoaded } from "@renderer/kit/on-demand";
import { closeReference } from "@renderer/references/previewed-reference";
import { useAppStore } from "@renderer/store/app-store";
import { useConversationPresentation } from "@renderer/store/interface/conversation-presentation";
import { useGlobalWorkflowOpen } from "@renderer/store/interface/visibility";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { FolderOpen } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useRestoringView } from "../first-view";
import { Backdrop } from "./backdrop";
import { GlobalDialogs } from "./global-dialogs";
import { MainHeader } from "./main-header";
import { MainPane } from "./main-pane";
import { SidebarPlace } from "./sidebar-place";
import { UpdateBanner } from "./update-banner";
import { useRoomForPreview } from "./use-room-for-preview";
import { codeOf } from "./views";
import styles from "./window-layout.module.css";

const StatusBar = onDemand(async () => (await import("@renderer/frame/status-bar")).StatusBar, "line");
const RepositoryBar = onDemand(
  async () => (await import("@renderer/linked-tasks/repository-bar")).RepositoryBar,
  "line",
);
const ShipDialog = dialogOnDemand(
  async () => (await import("@renderer/linked-tasks/ship-dialog")).ShipDialog,
);
const WorkspaceRenameDialog = dialogOnDemand(
  async () => (await import("@renderer/hosted/workspace-rename-dialog")).WorkspaceRenameDialog,
);

export function WindowLayout({ isDraggingFolder }: { isDraggingFolder: boolean }) {
  const { t } = useTranslation();
  // Set from the sidebar but held here, with the dialog drawn outside the sidebar, so that closing
  // the sidebar doesn't take the dialog and the typed name along.
  const [renaming, setRenaming] = useState<WorkspaceRecord | null>(null);
  // Not the bar's own: whatever comes forward during a ship, its results have to be seen.
  const [shipping, setShipping] = useState<WorkspaceRecord | null>(null);
  const sidebarOpen = useAppStore((state) => state.sidebarOpen);
  // Serves as the close handler of the sidebar and its backdrop. A toggle is enough, because both
  // are drawn only while the sidebar is open.
  const toggleSidebar = useAppStore((state) => state.toggleSidebar);
  const currentView = useAppStore((state) => state.currentView);
  // Header, repository bar, tool rail and main pane all take this value instead of `currentView`,
  // so that they change together and none runs ahead while the code of the wanted view is awaited.
  const view = useOnceLoaded(currentView, codeOf(currentView));
  const inChat = view === "chat";
  // While a workflow covers the main pane, the repository bar and the tool rail go, as they belong
  // to the view beneath. The status bar doesn't depend on it.
  const workflowOpen = useGlobalWorkflowOpen();
  const technical = useConversationPresentation((state) => state.technicalDetails);
  // Null unless the active workspace has a linked task, so an ordinary workspace gets no
  // repository bar. The bar is keyed by the workspace's id and starts afresh when another task
  // becomes active.
  const taskTab = useAppStore((state) => (state.activeWorkspace?.linkedTask ? state.activeWorkspace : null));
  // Measures the empty box that gets `room.besidePreview` as its ref. With a reference open and a
  // root font size of 16px, page and sidebar need 480 + 16 × 16 = 736px. At 600px the sidebar is
  // closed and would reopen above the page; at 400px the reference covers the page as well.
  const room = useRoomForPreview();
  // Until the view is restored, the main column is mounted and keeps its room, but is invisible,
  // so the user doesn't see a view that is about to be replaced.
  const restoringView = useRestoringView();
  // `room.sidebarCovers` stays true in a narrow window even when the sidebar is closed. Without
  // the second condition, the main column would then be inert beneath a backdrop with no sidebar
  // to close.
  const sidebarCovers = room.sidebarCovers && sidebarOpen;

  return (
    <div className={styles.window}>
      {isDraggingFolder && (
        <DropOverlay icon={FolderOpen} title={t("app.dropFolder.title")}>
          {t("app.dropFolder.description")}
        </DropOverlay>
      )}
      <FaultGuard shape="line">
        <UpdateBanner />
      </FaultGuard>
      <div ref={room.besidePreview} className={styles.besidePreview} />
      <div className={styles.windowRow}>
        {sidebarCovers && <Backdrop label={t("common.hideSidebar")} onClose={toggleSidebar} />}
        {sidebarOpen && (
          <SidebarPlace covering={sidebarCovers}>
            <FaultGuard className="flex-1 border-border border-r bg-margin" onClose={toggleSidebar}>
              <WorkspaceSidebar modal={sidebarCovers} onRenameWorkspace={setRenaming} />
            </FaultGuard>
          </SidebarPlace>
        )}
        {room.previewCovers && <Backdrop label={t("common.close")} onClose={closeReference} />}
        <div
          className={cx(
            styles.mainColumn,
            !room.previewCovers && styles.besidePreview,
            restoringView && "invisible",
          )}
          inert={sidebarCovers}
        >
          <FaultGuard shape="line" resetKey={view}>
            <MainHeader view={view} />
          </FaultGuard>
          {taskTab && (inChat || view === "diff") && !workflowOpen && (
            <RepositoryBar
              key={taskTab.id}
              workspace={taskTab}
              besideSidebarButton={inChat && !technical && !sidebarOpen}
              onShip={() => setShipping(taskTab)}
            />
          )}
          <div className={styles.windowRow}>
            <MainPane shownView={view} />
            {inChat && technical && !workflowOpen && (
              <FaultGuard shape="control">
                <ChatToolRail />
              </FaultGuard>
            )}
          </div>
        </div>
      </div>
      {inChat && technical && <StatusBar />}
      <GlobalDialogs />
      {shipping && <ShipDialog key={shipping.id} workspace={shipping} onClose={() => setShipping(null)} />}
      {renaming && (
        <WorkspaceRenameDialog key={renaming.id} workspace={renaming} onClose={() => setRenaming(null)} />
      )}
    </div>
  );
}
