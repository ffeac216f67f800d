import { parseAccelerator } from "./accelerator";
import { toChord } from "./browser-keys";

const WINDOW_ROLES = ["quit", "toggleDevTools", "toggleFullScreen", "minimize", "zoom", "close"] as const;

/** What the host does itself. */
export type WindowRole = (typeof WINDOW_ROLES)[number];

/** Editing and page zoom: their keys are left to the browser, which does them best. */
type BrowserRole =
  "undo" | "redo" | "cut" | "copy" | "paste" | "selectAll" | "resetZoom" | "zoomIn" | "zoomOut";

export type MenuRole = WindowRole | BrowserRole;

export function isWindowRole(role: MenuRole): role is WindowRole {
  return WINDOW_ROLES.some((known) => known === role);
}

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

/** The keys of a menu item: its own, else those of its role. */
export function chordOfItem(
  { accelerator, role }: { accelerator?: string; role?: MenuRole },
  platform: string,
): string | undefined {
  const text = accelerator ?? (role && standardAccelerator(role, platform));
  if (!text) return undefined;
  const parsed = parseAccelerator(text, platform);
  return toChord(parsed, parsed.key);
}
