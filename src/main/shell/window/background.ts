import type { Protocol } from "devtools-protocol";
import type { Tab } from "../browser/tab";

/** Reads "#rrggbb", "rgb(…)" and "rgba(…)". */
function parseColor(color: string): Protocol.DOM.RGBA {
  const channels = color.startsWith("#")
    ? color.match(/\w\w/g)?.map((hex) => Number.parseInt(hex, 16))
    : color.match(/[\d.]+/g)?.map(Number);
  const [r = 0, g = 0, b = 0, a = 1] = channels ?? [];
  return { r, g, b, a };
}

export function paintBackground({ session }: Tab, color: string): Promise<unknown> {
  return session.send("Emulation.setDefaultBackgroundColorOverride", { color: parseColor(color) });
}
