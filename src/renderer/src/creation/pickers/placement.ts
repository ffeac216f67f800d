import type { CSSProperties } from "react";

type Box = Pick<DOMRect, "top" | "bottom" | "left" | "width">;

interface Viewport {
  width: number;
  height: number;
}

/** Where a panel stands in the window, for the control that it belongs to. */
export type Placement = (control: Box, viewport: Viewport) => CSSProperties;

const MARGIN = 12;
const GAP = 6;

const LIST_ROOM = 220;
const LIST_HEIGHT = { min: 100, max: 340 };

const DATES_ROOM = 400;
const DATES_HEIGHT = 590;
const DATES_WIDTH = 640;
export const NARROW_WINDOW = 700;

const clamp = (value: number, min: number, max: number) => Math.max(min, Math.min(value, max));

function verticalPlace(control: Box, { height }: Viewport, wantedRoom: number) {
  const below = height - control.bottom - MARGIN;
  const above = control.top - MARGIN;
  return below < wantedRoom && above > below
    ? { room: above, top: "auto", bottom: height - control.top + GAP }
    : { room: below, top: control.bottom + GAP, bottom: "auto" };
}

/** As wide as its field. */
export const placeList: Placement = (control, viewport) => {
  const { room, ...place } = verticalPlace(control, viewport, LIST_ROOM);
  return {
    ...place,
    left: clamp(control.left, MARGIN, viewport.width - control.width - MARGIN),
    width: Math.min(control.width, viewport.width - 2 * MARGIN),
    maxHeight: clamp(room, LIST_HEIGHT.min, LIST_HEIGHT.max),
  };
};

/** Never beyond the edge of the window, where its buttons would be out of reach. In a low one, it covers its field. */
export const placeDates: Placement = (control, viewport) => {
  const { room, ...place } = verticalPlace(control, viewport, DATES_ROOM);
  const width = Math.min(DATES_WIDTH, viewport.width - 2 * MARGIN);
  const share = viewport.width <= NARROW_WINDOW ? 0.8 : 0.85;
  const left = clamp(control.left, MARGIN, viewport.width - width - MARGIN);
  if (room < DATES_ROOM) {
    const edge = place.top === "auto" ? { top: MARGIN, bottom: "auto" } : { top: "auto", bottom: MARGIN };
    return { ...edge, left, width, maxHeight: Math.min(DATES_HEIGHT, viewport.height - 2 * MARGIN) };
  }
  return { ...place, left, width, maxHeight: Math.min(DATES_HEIGHT, share * viewport.height, room) };
};
