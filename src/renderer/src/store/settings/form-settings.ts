import type { AppSettings } from "@shared/settings/default-settings";

/** The settings that wait for Save. What they would change shows at once. */
const DRAFTED_SETTINGS = [
  "oruExecutablePath",
  "oruEngine",
  "theme",
  "systemLightTheme",
  "systemDarkTheme",
  "uiFontFamily",
  "fontSize",
  "terminalFontSize",
  "codeEditorFontSize",
  "chatWidth",
  "language",
  "permissionMode",
  "showThinking",
  "autoScroll",
  "desktopNotifications",
  "openToHomeOnLaunch",
  "resumeLastSession",
  "shortcuts",
] as const satisfies (keyof AppSettings)[];

export type DraftedSettings = Pick<AppSettings, (typeof DRAFTED_SETTINGS)[number]>;

/** What Save and Reset write, with two that are also saved by their own switches. */
export const FORM_SETTINGS = [...DRAFTED_SETTINGS, "runOnStartup", "minimizeToTrayOnClose"] as const;

export type FormSettings = Pick<AppSettings, (typeof FORM_SETTINGS)[number]>;
