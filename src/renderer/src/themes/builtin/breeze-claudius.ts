/*
 * Breeze Dark renamed; its overrides are spread again, or the two new ones would replace them all.
 */
import type { ThemeFile } from "@shared/themes/theme-file";
import { BREEZE_DARK } from "./breeze-dark";

export const BREEZE_CLAUDIUS: ThemeFile = {
  ...BREEZE_DARK,
  name: "Breeze Claudius",
  overrides: { ...BREEZE_DARK.overrides, "chat-column": "#1e1e1e", "chat-column-border": "transparent" },
};
