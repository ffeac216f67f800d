/*
 * Checks by numbers alone where chat, side panel and review stand in a row of a given width. The
 * open panes give the least width of the side panel, resolvePaneLayout weighs it against the row,
 * and the grid and the metrics are both read from that layout.
 */
import {
  resolvePaneGrid,
  resolvePaneLayout,
  resolveSidePanelMetrics,
  sidePanelContentMinWidth,
} from "@renderer/chat/panes/pane-layout";
import { expect, test } from "vitest";

const DIFF = { showFileTree: false, showEditor: false, showImage: false };
const TREE = { ...DIFF, showFileTree: true };
const TREE_AND_CODE = { ...TREE, showEditor: true };

// From 1160 to 1100 px the review no longer fits beside the others and moves below the chat.
test.for([
  [Infinity, DIFF, true, '"chat side-panel review"', { contentWidth: 1280 }],
  [
    1200,
    TREE_AND_CODE,
    false,
    '"chat side-panel"',
    { minSidePanelWidth: 600, contentWidth: 720, filePaneWidth: 280 },
  ],
  [1160, DIFF, true, '"chat side-panel review"', { contentWidth: 360 }],
  [1100, DIFF, true, '"chat side-panel" "review side-panel"', { contentWidth: 620 }],
  [1600, TREE_AND_CODE, true, '"chat side-panel review"', { contentWidth: 800, maxFilePaneWidth: 440 }],
  [730, TREE, false, '"chat side-panel"', { contentWidth: 250 }],
  [900, TREE_AND_CODE, true, '"chat review" "side-panel review"', {}],
] as const)("a row of %d px", ([width, panes, review, areas, metrics]) => {
  const layout = resolvePaneLayout(width, sidePanelContentMinWidth(panes), review);
  expect(resolvePaneGrid(layout).gridTemplateAreas).toBe(areas);
  // The 2000 is more than any of the finite rows has, so these results come from the limits.
  expect(resolveSidePanelMetrics(panes, 2000, 280, layout.sidePanelRowWidth)).toMatchObject(metrics);
});

test("over two stacked panes the chat keeps half of the height", () => {
  // The rows share 2 + 1 + 1 parts, of which the chat has two.
  expect(resolvePaneGrid(resolvePaneLayout(700, 360, true))).toEqual({
    gridTemplateColumns: "minmax(0px, 1fr)",
    gridTemplateRows: "minmax(0, 2fr) minmax(0, 1fr) minmax(0, 1fr)",
    gridTemplateAreas: '"chat" "side-panel" "review"',
  });
});
