import type { OruDesktop } from "@shared/bridge/oru-desktop";
import type { AppSettings } from "@shared/settings/default-settings";
import type { ThemeEntry } from "@shared/themes/theme-file";
import type { StoreApi } from "zustand";
import type { AppState } from "./app-state";
import type { Memory } from "./memory";

/** What the store needs of the document around it. */
export interface StoreEnvironment {
  setUserThemes(themes: ThemeEntry[]): void;
  /** Theme, font and language. `effectiveTheme` tells the choice in force when the system's appearance changes. */
  applyAppearance(settings: AppSettings, effectiveTheme: () => string): Promise<void>;
  readProjectTabOrder(): string[];
  rememberProjectTabOrder(order: string[]): void;
}

/** What slices and the operations they share work with. */
export interface Store {
  bridge: OruDesktop;
  env: StoreEnvironment;
  get: StoreApi<AppState>["getState"];
  set: StoreApi<AppState>["setState"];
  memory: Memory;
}
