/*
 * Finds the monitor closest to the pointer and trims it to the desktop's work area, falling back
 * to the whole monitor when the two don't overlap.
 */
import type { Rectangle } from "../window-types";
import { connectX11 } from "./connection";

/**
 * Zero inside the rectangle, whose last column is x + width - 1: with x 0 and width 1920, a
 * pointer at 1930 in the same rows is 11 away.
 */
function distance({ x, y, width, height }: Rectangle, pointX: number, pointY: number): number {
  return Math.hypot(
    Math.max(x - pointX, 0, pointX - (x + width - 1)),
    Math.max(y - pointY, 0, pointY - (y + height - 1)),
  );
}

function intersect(a: Rectangle, b: Rectangle): Rectangle | undefined {
  const x = Math.max(a.x, b.x);
  const y = Math.max(a.y, b.y);
  const width = Math.min(a.x + a.width, b.x + b.width) - x;
  const height = Math.min(a.y + a.height, b.y + b.height) - y;
  return width > 0 && height > 0 ? { x, y, width, height } : undefined;
}

/** In device pixels: the part of the monitor nearest the pointer that no panel covers. */
export async function workAreaAtPointer(): Promise<Rectangle | undefined> {
  const connection = await connectX11();
  if (!connection) return undefined;
  // The defaults turn a missing property into an empty rectangle, which overlaps nothing.
  const [{ rootX, rootY }, monitors, [x = 0, y = 0, width = 0, height = 0]] = await Promise.all([
    connection.request("QueryPointer", connection.root),
    connection.monitors(),
    connection.numbers(connection.root, "_NET_WORKAREA"),
  ]);
  const [nearest] = monitors.toSorted((a, b) => distance(a, rootX, rootY) - distance(b, rootX, rootY));
  return nearest && (intersect(nearest, { x, y, width, height }) ?? nearest);
}
