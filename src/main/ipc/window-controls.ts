import type { ShellWindow } from "@main/shell/window-types";

/** The main window, for services that exist before it does. */
export interface WindowControls {
  getWindow(): ShellWindow | null;
  /** Brings it forward, creating it when there is none. */
  showWindow(): void;
}

export const NO_WINDOW: WindowControls = { getWindow: () => null, showWindow() {} };
