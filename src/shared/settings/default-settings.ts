import { type ChatWidth, DEFAULT_CHAT_WIDTH } from "@shared/chat/chat-width";
import { type CouncilConfig, DEFAULT_COUNCIL_CONFIG } from "@shared/council/council-config";
import type { EnginePreference } from "@shared/engine/engine-kind";
import type { PermissionMode } from "@shared/permissions/permission-mode";
import { DEFAULT_KEYBOARD_SHORTCUTS, type KeyboardShortcuts } from "@shared/shortcuts/keyboard-shortcuts";
import type { VoiceDevice } from "@shared/voice/voice-device";
import type { VoicePrecision } from "@shared/voice/voice-models";

export interface AppSettings {
  /** A command name or a path. */
  oruExecutablePath: string;
  oruEngine: EnginePreference;
  defaultArgs: string[];
  /** A theme id, or "system" for one of the next two, following the system's light or dark mode. */
  theme: string;
  systemLightTheme: string;
  systemDarkTheme: string;
  defaultModel: string | null;
  defaultProvider: string | null;
  defaultThinkingLevel: string | null;
  defaultCwd: string | null;
  fontSize: number;
  /** Empty for the built-in font. */
  uiFontFamily: string;
  terminalFontSize: number;
  codeEditorFontSize: number;
  chatWidth: ChatWidth;
  showThinking: boolean;
  autoScroll: boolean;
  permissionMode: PermissionMode;
  /** Workspace folders whose own permission rules the user has acknowledged. */
  permissionRulesAckWorkspaces: string[];
  resumeLastSession: boolean;
  /** Project folders whose group is collapsed in the session list. */
  collapsedSessionGroups: string[];
  sidebarWidth: number;
  openToHomeOnLaunch: boolean;
  runOnStartup: boolean;
  minimizeToTrayOnClose: boolean;
  hasSeenTrayHint: boolean;
  desktopNotifications: boolean;
  /** A language code, or "system". */
  language: string;
  shortcuts: KeyboardShortcuts;
  council: CouncilConfig;
  voiceModel: string | null;
  voicePrecision: VoicePrecision;
  voiceDevice: VoiceDevice;
}

export const DEFAULT_SETTINGS: AppSettings = {
  oruExecutablePath: "oru",
  oruEngine: "auto",
  defaultArgs: [],
  theme: "system",
  systemLightTheme: "light",
  systemDarkTheme: "dark",
  defaultModel: null,
  defaultProvider: null,
  defaultThinkingLevel: null,
  defaultCwd: null,
  fontSize: 16,
  uiFontFamily: "",
  terminalFontSize: 12,
  codeEditorFontSize: 14,
  chatWidth: DEFAULT_CHAT_WIDTH,
  showThinking: true,
  autoScroll: true,
  permissionMode: "ask-edits",
  permissionRulesAckWorkspaces: [],
  resumeLastSession: true,
  collapsedSessionGroups: [],
  sidebarWidth: 320,
  openToHomeOnLaunch: true,
  runOnStartup: false,
  minimizeToTrayOnClose: false,
  hasSeenTrayHint: false,
  desktopNotifications: true,
  language: "system",
  shortcuts: DEFAULT_KEYBOARD_SHORTCUTS,
  council: DEFAULT_COUNCIL_CONFIG,
  voiceModel: null,
  voicePrecision: "int8",
  voiceDevice: "auto",
};
