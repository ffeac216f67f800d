/*
 * Draws the side panel: a preview, diff or tasks pane, a file tree, or one of these next to the
 * tree. What it holds and where it stands come in as props; the wanted widths live here as state.
 * On each render resolveSidePanelMetrics fits these widths to the row, and the drag handlers write
 * new wanted widths within the bounds it returned.
 */
import { cx } from "@renderer/kit/class-names";
import { IconButton } from "@renderer/kit/icon-button";
import { ResizeHandle } from "@renderer/kit/resize-handle";
import { useAppStore } from "@renderer/store/app-store";
import { X } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import styles from "../chat-panel.module.css";
import {
  clamp,
  MIN_CHAT_COLUMN_WIDTH,
  MIN_FILE_PANE_WIDTH,
  PANE_GRID_AREA,
  type PaneLayout,
  resolveSidePanelMetrics,
} from "./pane-layout";
import { DiffViewer, FilePreview, FileTree, ImageViewer, TasksPane } from "./panels";
import type { SideContents } from "./use-side-contents";

const DEFAULT_SIDE_PANEL_WIDTH = 640;
const DEFAULT_FILE_PANE_WIDTH = 280;

const closePanel = () => void useAppStore.getState().setChatSidePanel(null);
const closePreview = () => void useAppStore.getState().setPreviewTarget(null);

/** Stays mounted while closed, to keep the widths that the user dragged. */
export function SidePanel({ contents, layout }: { contents: SideContents | null; layout: PaneLayout }) {
  const { t } = useTranslation();
  // The wanted width, not the drawn one. A narrow window only limits what is drawn, so the panel
  // grows back when there is room again.
  const [width, setWidth] = useState(DEFAULT_SIDE_PANEL_WIDTH);
  const [fileWidth, setFileWidth] = useState(DEFAULT_FILE_PANE_WIDTH);
  // Has to come after the hooks: the state survives while null is drawn, and the order of hooks
  // doesn't change.
  if (!contents) return null;

  const beside = layout.sidePanel === "beside";
  // resolveSidePanelMetrics takes the chat's minimum off the row. A stacked panel has no chat
  // beside it, so that width is added beforehand: a row of 900 is passed as 1380 and leaves 900.
  const rowWidth = layout.sidePanelRowWidth + (beside ? 0 : MIN_CHAT_COLUMN_WIDTH);
  const metrics = resolveSidePanelMetrics(contents, width, fileWidth, rowWidth);
  const { fileTreeOnly } = metrics;
  // From the width that is drawn, which may be less than the wanted one, so that the edge follows at once.
  const dragBy = (delta: number, min: number, max: number) => (wanted: number) =>
    clamp(clamp(wanted, min, max) - delta, min, max);
  // The handle is on the left edge, so a move to the right has a positive delta and makes the
  // panel narrower. With 900 wanted and 720 drawn, a delta of 20 gives 700 at once; counted from
  // 900 it would give 880, and nothing would move.
  const resizePanel = (delta: number) =>
    setWidth(dragBy(delta, metrics.minSidePanelWidth, metrics.maxSidePanelWidth));
  // Serves two handles: the one between preview and tree, and the panel's outer edge when the tree
  // stands alone. The tree's width thus stays apart from the panel's.
  const resizeTree = (delta: number) =>
    setFileWidth(dragBy(delta, MIN_FILE_PANE_WIDTH, metrics.maxFilePaneWidth));

  return (
    <div
      className={cx("relative flex min-h-0 min-w-0 border-border", beside ? "border-l" : "border-t")}
      data-side-panel
      style={{ gridArea: PANE_GRID_AREA.sidePanel, width: beside ? metrics.contentWidth : undefined }}
    >
      {beside && <ResizeHandle onResize={fileTreeOnly ? resizeTree : resizePanel} />}
      {!fileTreeOnly && (
        <div className={cx("flex-1", styles.sidePane)} data-side-pane>
          {contents.showEditor && <FilePreview onClose={closePreview} />}
          {contents.showImage && <ImageViewer onClose={closePreview} />}
          {contents.showDiff && <DiffViewer onClose={closePanel} />}
          {contents.showTasks && <TasksPane onClose={closePanel} />}
        </div>
      )}
      {contents.showFileTree && !fileTreeOnly && <ResizeHandle onResize={resizeTree} />}
      {contents.showFileTree && (
        <div
          className={cx(styles.sidePane, fileTreeOnly ? "flex-1" : "flex-none border-border border-l")}
          data-side-pane
          style={{ width: fileTreeOnly ? undefined : metrics.filePaneWidth }}
        >
          <FileTree />
        </div>
      )}
      {fileTreeOnly && (
        <IconButton
          icon={X}
          size="short"
          className="absolute top-1.5 right-2"
          label={t("chat.closeFileTree")}
          onClick={closePanel}
        />
      )}
    </div>
  );
}
