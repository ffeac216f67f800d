/*
 * Colours the window before and behind the page: `paintBeforePage` tints the native X11 windows of
 * the browser's process, and `paintBackground` sets the page's default background.
 */
import type { Protocol } from "devtools-protocol";
import type { Stage } from "../browser/stage";
import type { Tab } from "../browser/tab";
import { paintNewWindows } from "../x11/new-window-color";

/** Reads "#rrggbb", "rgb(…)" and "rgba(…)". */
function parseColor(color: string): Protocol.DOM.RGBA {
  const channels = color.startsWith("#")
    ? color.match(/\w\w/g)?.map((hex) => Number.parseInt(hex, 16))
    : color.match(/[\d.]+/g)?.map(Number);
  // "#102030" gives 16, 32, 48 and an alpha of 1; a channel that is not found counts as 0.
  const [r = 0, g = 0, b = 0, a = 1] = channels ?? [];
  return { r, g, b, a };
}

/** Until the browser has drawn anything, its window would be light grey. */
export async function paintBeforePage(stage: Stage, color: string): Promise<void> {
  const { r, g, b } = parseColor(color);
  const isOurs = (pid: number | undefined) => pid === stage.pid;
  // Red takes the highest byte, so "#102030" becomes 0x102030. A failure to paint is dropped and
  // the promise still resolves.
  await paintNewWindows(isOurs, (r << 16) | (g << 8) | b, stage.tab).catch(() => {});
}

export function paintBackground({ session }: Tab, color: string): Promise<unknown> {
  return session.send("Emulation.setDefaultBackgroundColorOverride", { color: parseColor(color) });
}
