import type { ChatWidth } from "@shared/chat/chat-width";
import type { CouncilConfig } from "@shared/council/council-config";
import type { EnginePreference } from "@shared/engine/engine-kind";
import type { PermissionMode } from "@shared/permissions/permission-mode";
import type { KeyboardShortcuts } from "@shared/shortcuts/keyboard-shortcuts";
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
