/**
 * Works out in pixels how the chat column, the side panel and the review rail share one row.
 * resolvePaneLayout decides which panes fit beside the chat and which go below it.
 * resolveSidePanelMetrics turns the wanted widths into drawn ones with their bounds, and
 * resolvePaneGrid turns the placements into a CSS grid. Nothing here keeps state or reads the
 * page, so the same widths give the same result.
 */
export const MIN_CHAT_COLUMN_WIDTH = 480;
export const MIN_FILE_PANE_WIDTH = 220;
const MIN_PREVIEW_WIDTH = 360;
const MIN_TREE_AND_PREVIEW_WIDTH = 600;
const MAX_SIDE_PANEL_WIDTH = 1280;
const REVIEW_RAIL_WIDTH = 320;

export const PANE_GRID_AREA = { chat: "chat", sidePanel: "side-panel", review: "review" } as const;

type PanePlacement = "beside" | "stacked";

export interface SidePanes {
  showFileTree: boolean;
  showEditor: boolean;
  showImage: boolean;
}

export interface PaneLayout {
  sidePanel: PanePlacement | null;
  review: PanePlacement | null;
  /** What is left for the chat column and the side panel together. */
  sidePanelRowWidth: number;
}

/**
 * If min is above max, max wins, so callers have to keep the bounds in order.
 */
export function clamp(value: number, min: number, max: number): number {
  return Math.min(Math.max(value, min), max);
}

function isFileTreeOnly({ showFileTree, showEditor, showImage }: SidePanes): boolean {
  return showFileTree && !showEditor && !showImage;
}

/**
 * A tree alone gets 360 here too; its lower minimum of 220 comes from sidePanelContentMinWidth.
 */
function minSidePanelWidthFor(panes: SidePanes): number {
  return panes.showFileTree && !isFileTreeOnly(panes) ? MIN_TREE_AND_PREVIEW_WIDTH : MIN_PREVIEW_WIDTH;
}

export function sidePanelContentMinWidth(panes: SidePanes): number {
  return isFileTreeOnly(panes) ? MIN_FILE_PANE_WIDTH : minSidePanelWidthFor(panes);
}

/** The side panel claims room before the review rail; what finds none goes under the chat. */
export function resolvePaneLayout(
  rowWidth: number,
  sidePanelMinWidth: number | null,
  reviewOpen: boolean,
): PaneLayout {
  let room = rowWidth - MIN_CHAT_COLUMN_WIDTH;
  function place(width: number): PanePlacement {
    // A pane that is stacked uses up no room. In a row of 1000 the room is 520: a side panel of
    // 600 is stacked, and the rail of 320 still fits beside the chat.
    if (room < width) return "stacked";
    room -= width;
    return "beside";
  }
  // Must be placed before the review rail, since each call lowers the room for the next. In a row
  // of 1200 the room is 720: a panel of 360 leaves 360, so the rail fits as well and
  // sidePanelRowWidth is 880.
  const sidePanel = sidePanelMinWidth === null ? null : place(sidePanelMinWidth);
  const review = reviewOpen ? place(REVIEW_RAIL_WIDTH) : null;
  return {
    sidePanel,
    review,
    sidePanelRowWidth: review === "beside" ? rowWidth - REVIEW_RAIL_WIDTH : rowWidth,
  };
}

/** The widths to draw, and the bounds of a drag. */
export function resolveSidePanelMetrics(
  panes: SidePanes,
  wantedWidth: number,
  wantedFilePaneWidth: number,
  rowWidth = Number.POSITIVE_INFINITY,
) {
  const fileTreeOnly = isFileTreeOnly(panes);
  const room = rowWidth - MIN_CHAT_COLUMN_WIDTH;
  const minSidePanelWidth = minSidePanelWidthFor(panes);
  // When the room is below the minimum, clamp returns the minimum, so the upper bound can't fall
  // under the lower one.
  const maxSidePanelWidth = clamp(room, minSidePanelWidth, MAX_SIDE_PANEL_WIDTH);
  const width = clamp(wantedWidth, minSidePanelWidth, maxSidePanelWidth);
  // A tree alone may fill the room, which can be less than maxSidePanelWidth. Next to a preview it
  // leaves that its 360: a panel of 640 allows a tree of 280.
  const maxFilePaneWidth = Math.max(
    MIN_FILE_PANE_WIDTH,
    fileTreeOnly ? Math.min(room, maxSidePanelWidth) : width - MIN_PREVIEW_WIDTH,
  );
  const filePaneWidth = clamp(wantedFilePaneWidth, MIN_FILE_PANE_WIDTH, maxFilePaneWidth);
  const contentWidth = fileTreeOnly ? filePaneWidth : width;
  return {
    fileTreeOnly,
    minSidePanelWidth,
    maxSidePanelWidth,
    contentWidth,
    filePaneWidth,
    maxFilePaneWidth,
  };
}

/** Only the template changes, so a pane moves without being mounted anew. */
export function resolvePaneGrid(layout: Pick<PaneLayout, "sidePanel" | "review">) {
  const areasPlaced = (placement: PanePlacement) =>
    (["sidePanel", "review"] as const)
      .filter((pane) => layout[pane] === placement)
      .map((pane) => PANE_GRID_AREA[pane]);
  const beside = areasPlaced("beside");
  const stacked = areasPlaced("stacked");
  // The minimum holds only with a pane beside the chat; alone in its row, the chat may become
  // narrower than 480.
  const chatColumn = `minmax(${beside.length > 0 ? MIN_CHAT_COLUMN_WIDTH : 0}px, 1fr)`;
  // The chat gets as much height as all stacked panes together: two of them give the shares 2, 1,
  // 1.
  const rowShares = [Math.max(stacked.length, 1), ...stacked.map(() => 1)];
  // With the side panel beside and the review stacked, the areas are "chat side-panel" "review
  // side-panel", so a pane that stands beside spans all rows.
  return {
    gridTemplateColumns: [chatColumn, ...beside.map(() => "auto")].join(" "),
    gridTemplateRows: rowShares.map((share) => `minmax(0, ${share}fr)`).join(" "),
    gridTemplateAreas: [PANE_GRID_AREA.chat, ...stacked]
      .map((area) => `"${[area, ...beside].join(" ")}"`)
      .join(" "),
  };
}
