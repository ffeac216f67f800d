import { toChord } from "@shared/shell/browser-keys";
import type { Menu, MenuItem, MenuRole } from "../window-types";
import { parseAccelerator } from "./accelerator";

/** The roles of editing and of page zoom are missing: their keys are left to the browser, which does them best. */
export type WindowRole = Extract<
  MenuRole,
  "quit" | "toggleDevTools" | "toggleFullScreen" | "minimize" | "zoom" | "close"
>;

function standardAccelerator(role: MenuRole, platform: string): string | undefined {
  const isMac = platform === "darwin";
  const accelerators: Partial<Record<MenuRole, string>> = {
    quit: "CmdOrCtrl+Q",
    toggleDevTools: isMac ? "Alt+Command+I" : "Ctrl+Shift+I",
    toggleFullScreen: isMac ? "Ctrl+Command+F" : "F11",
    minimize: "CmdOrCtrl+M",
    close: "CmdOrCtrl+W",
  };
  return accelerators[role];
}

function chordOfItem(item: MenuItem, platform: string): string | undefined {
  if ("type" in item) return undefined;
  const text = item.accelerator ?? ("role" in item ? standardAccelerator(item.role, platform) : undefined);
  if (!text) return undefined;
  const accelerator = parseAccelerator(text, platform);
  return toChord(accelerator, accelerator.key);
}

export function runMenuKey(menus: Menu[], chord: string, roles: Record<WindowRole, () => void>): void {
  const item = menus
    .flatMap((menu) => menu.items)
    .find((other) => chordOfItem(other, process.platform) === chord);
  const actions: Partial<Record<MenuRole, () => void>> = roles;
  if (item && "click" in item) item.click();
  else if (item && "role" in item) actions[item.role]?.();
}
