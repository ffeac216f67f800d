import { join } from "node:path";
import { readJsonFile, writeJsonFile } from "@main/storage/json-file";
import { isObject } from "@shared/util/guards";
import type { Tab } from "../browser/tab";
import type { Rectangle } from "../window-types";
import { workAreaAtPointer } from "../x11/work-area";

const OPENING_BOUNDS_FILE = "opening-bounds.json";

// By hand: this runs before the browser starts, where loading a schema library would be felt.
function isRectangle(value: unknown): value is Rectangle {
  return isObject(value) && [value.x, value.y, value.width, value.height].every(Number.isInteger);
}

/**
 * The window is on the screen before the host can place it. Opened where it was placed last time,
 * it seldom has to jump.
 */
export async function readOpeningBounds(profileDir: string): Promise<Rectangle | undefined> {
  const stored = await readJsonFile(join(profileDir, OPENING_BOUNDS_FILE));
  return isRectangle(stored) ? stored : undefined;
}

export async function keepOpeningBounds(profileDir: string, bounds: Rectangle): Promise<void> {
  if (JSON.stringify(await readOpeningBounds(profileDir)) === JSON.stringify(bounds)) return;
  await writeJsonFile(join(profileDir, OPENING_BOUNDS_FILE), bounds);
}

/** Of the display nearest the pointer under X11; elsewhere, of the one that the window opened on. */
export async function findWorkArea({ session }: Tab): Promise<Rectangle> {
  const [atPointer, { result }, { visualViewport }] = await Promise.all([
    workAreaAtPointer().catch(() => undefined),
    session.send("Runtime.evaluate", {
      expression: `({ scale: devicePixelRatio,
        x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight })`,
      returnByValue: true,
    }),
    session.send("Page.getLayoutMetrics"),
  ]);
  const { scale: ofPage, ...ofWindow } = result.value as Rectangle & { scale: number };
  if (!atPointer) return ofWindow;
  // The user may have enlarged the page, which leaves the screen as it is.
  const scale = ofPage / (visualViewport.zoom ?? 1);
  const scaled = (pixels: number) => Math.round(pixels / scale);
  const { x, y, width, height } = atPointer;
  return { x: scaled(x), y: scaled(y), width: scaled(width), height: scaled(height) };
}
