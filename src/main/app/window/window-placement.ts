/*
 * Works out the first size and position of a window from the work area of its screen. On 1920 by
 * 1080 at 0,0 it gives 1280 by 820 at 320,130; on 800 by 600 both size and minimum shrink to 752
 * by 552.
 */
import type { Rectangle, WindowPlacement } from "@main/shell/window-types";

const WINDOW_WIDTH = 1280;
const WINDOW_HEIGHT = 820;
const MIN_WINDOW_WIDTH = 800;
const MIN_WINDOW_HEIGHT = 600;
const WORK_AREA_MARGIN = 48;

/**
 * Never below 1, even where the room is smaller than the margin.
 */
const fit = (preferred: number, room: number) => Math.max(1, Math.min(preferred, room - WORK_AREA_MARGIN));

/** Centred, and never larger than the screen allows, not even at its minimum. */
export function placeWindow(workArea: Rectangle): WindowPlacement {
  const width = fit(WINDOW_WIDTH, workArea.width);
  const height = fit(WINDOW_HEIGHT, workArea.height);
  const x = workArea.x + Math.round((workArea.width - width) / 2);
  const y = workArea.y + Math.round((workArea.height - height) / 2);
  return {
    bounds: { x, y, width, height },
    minWidth: Math.min(MIN_WINDOW_WIDTH, width),
    minHeight: Math.min(MIN_WINDOW_HEIGHT, height),
  };
}
