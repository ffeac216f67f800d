import type { AppSettings } from "@shared/settings/default-settings";

/** The settings that wait for Save, which writes them all, as Reset does. The others are saved by their own controls. */
export const FORM_SETTINGS = [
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
  "runOnStartup",
  "minimizeToTrayOnClose",
  "shortcuts",
] as const satisfies (keyof AppSettings)[];

export type FormSettings = Pick<AppSettings, (typeof FORM_SETTINGS)[number]>;
