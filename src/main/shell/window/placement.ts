import { join } from "node:path";
import { readJsonFile, writeJsonFile } from "@main/storage/json-file";
import { z } from "zod";
import type { Tab } from "../browser/tab";
import type { Rectangle } from "../window-types";
import { workAreaAtPointer } from "../x11/work-area";

const OPENING_BOUNDS_FILE = "opening-bounds.json";
const rectangle = z.object({ x: z.int(), y: z.int(), width: z.int(), height: z.int() });

/**
 * The window is on the screen before the host can place it. Opened where it was placed last time,
 * it seldom has to jump.
 */
export async function readOpeningBounds(profileDir: string): Promise<Rectangle | undefined> {
  return rectangle.safeParse(await readJsonFile(join(profileDir, OPENING_BOUNDS_FILE))).data;
}

export async function keepOpeningBounds(profileDir: string, bounds: Rectangle): Promise<void> {
  if (JSON.stringify(await readOpeningBounds(profileDir)) === JSON.stringify(bounds)) return;
  await writeJsonFile(join(profileDir, OPENING_BOUNDS_FILE), bounds);
}

/** Of the display nearest the pointer under X11; elsewhere, of the one that the window opened on. */
export async function findWorkArea({ session }: Tab): Promise<Rectangle> {
  const [atPointer, { result }] = await Promise.all([
    workAreaAtPointer().catch(() => undefined),
    session.send("Runtime.evaluate", {
      expression: `({ scale: devicePixelRatio,
        x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight })`,
      returnByValue: true,
    }),
  ]);
  const { scale, ...ofWindow } = result.value as Rectangle & { scale: number };
  if (!atPointer) return ofWindow;
  const scaled = (pixels: number) => Math.round(pixels / scale);
  const { x, y, width, height } = atPointer;
  return { x: scaled(x), y: scaled(y), width: scaled(width), height: scaled(height) };
}
