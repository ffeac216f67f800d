import type { TextKey } from "@shared/i18n/translate";

/** The sections of the settings panel, in the order of the navigation. */
export const SECTION_LABELS = {
  appearance: "settings.sections.appearance",
  behavior: "settings.sections.behavior",
  agent: "settings.sections.agentConfiguration",
  models: "settings.sections.customModels",
  council: "settings.sections.multiAgentCouncilPlanning",
} as const satisfies Record<string, TextKey>;

export type SettingsSectionId = keyof typeof SECTION_LABELS;
