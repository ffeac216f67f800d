import type { TextKey } from "@shared/i18n/translate";

/** In the order of the navigation. */
export const CATEGORY_LABELS = {
  appearance: "settings.sections.appearance",
  behavior: "settings.sections.behavior",
  agent: "settings.sections.agentConfiguration",
  models: "settings.sections.customModels",
  council: "settings.sections.multiAgentCouncilPlanning",
  tools: "settings.page.tools",
} as const satisfies Record<string, TextKey>;

export type SettingsCategory = keyof typeof CATEGORY_LABELS;

/** The categories that are a section of the settings panel. */
export type SettingsSectionId = Exclude<SettingsCategory, "tools">;

export const CATEGORIES = Object.keys(CATEGORY_LABELS) as SettingsCategory[];
