import { isChatWidth } from "@shared/chat/chat-width";
import { isAgentEngineKind } from "@shared/engine/engine-kind";
import { normalizeLanguageSetting } from "@shared/i18n/resolve";
import { isPermissionMode } from "@shared/permissions/permission-mode";
import { normalizeKeyboardShortcuts } from "@shared/shortcuts/keyboard-shortcuts";
import { isString } from "@shared/util/guards";
import { isVoiceDevice } from "@shared/voice/voice-device";
import { getVoiceModel, isVoicePrecision } from "@shared/voice/voice-models";
import type { AppSettings } from "./app-settings";
import { DEFAULT_SETTINGS } from "./default-settings";

/** The stored record over the defaults. Only the fields named here are checked; all others pass as stored. */
export function normalizeStoredSettings(stored: Record<string, unknown>, languages: string[]): AppSettings {
  const {
    oruEngine,
    permissionMode,
    chatWidth,
    uiFontFamily,
    defaultThinkingLevel,
    voicePrecision,
    voiceDevice,
  } = stored;
  return {
    ...DEFAULT_SETTINGS,
    ...stored,
    oruEngine: isAgentEngineKind(oruEngine) ? oruEngine : DEFAULT_SETTINGS.oruEngine,
    permissionMode: isPermissionMode(permissionMode) ? permissionMode : DEFAULT_SETTINGS.permissionMode,
    chatWidth: isChatWidth(chatWidth) ? chatWidth : DEFAULT_SETTINGS.chatWidth,
    uiFontFamily: isString(uiFontFamily) ? uiFontFamily.trim() : "",
    defaultThinkingLevel:
      isString(defaultThinkingLevel) && defaultThinkingLevel.trim() ? defaultThinkingLevel : null,
    language: normalizeLanguageSetting(stored.language, languages),
    shortcuts: normalizeKeyboardShortcuts(stored.shortcuts),
    voiceModel: getVoiceModel(stored.voiceModel)?.id ?? null,
    voicePrecision: isVoicePrecision(voicePrecision) ? voicePrecision : DEFAULT_SETTINGS.voicePrecision,
    voiceDevice: isVoiceDevice(voiceDevice) ? voiceDevice : DEFAULT_SETTINGS.voiceDevice,
  };
}
