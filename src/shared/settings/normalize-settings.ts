import { isChatWidth } from "@shared/chat/chat-width";
import { isAgentEngineKind } from "@shared/engine/engine-kind";
import { normalizeLanguageSetting } from "@shared/i18n/resolve";
import { isPermissionMode } from "@shared/permissions/permission-mode";
import { normalizeKeyboardShortcuts } from "@shared/shortcuts/keyboard-shortcuts";
import { isObject, isString } from "@shared/util/guards";
import { isVoiceDevice } from "@shared/voice/voice-device";
import { getVoiceModel, isVoicePrecision } from "@shared/voice/voice-models";
import { type AppSettings, DEFAULT_SETTINGS } from "./default-settings";

/** The value, unless it is of another type than the default. Lists hold texts, and null stands in for a text. */
function typedLike(fallback: unknown, value: unknown): unknown {
  if (Array.isArray(fallback)) return Array.isArray(value) && value.every(isString) ? value : fallback;
  if (isObject(fallback)) {
    const given = isObject(value) ? value : {};
    const fields = Object.entries(fallback).map(([key, field]) => [key, typedLike(field, given[key])]);
    return { ...fallback, ...given, ...Object.fromEntries(fields) };
  }
  return typeof value === (fallback === null ? "string" : typeof fallback) ? value : fallback;
}

/** The stored record over the defaults. A value that isn't allowed reads as its default; unknown keys pass. */
export function normalizeStoredSettings(stored: Record<string, unknown>, languages: string[]): AppSettings {
  const typed = typedLike(DEFAULT_SETTINGS, stored) as AppSettings;
  const { oruEngine, permissionMode, chatWidth, defaultThinkingLevel, voicePrecision, voiceDevice } = typed;
  return {
    ...typed,
    oruEngine: isAgentEngineKind(oruEngine) ? oruEngine : DEFAULT_SETTINGS.oruEngine,
    permissionMode: isPermissionMode(permissionMode) ? permissionMode : DEFAULT_SETTINGS.permissionMode,
    chatWidth: isChatWidth(chatWidth) ? chatWidth : DEFAULT_SETTINGS.chatWidth,
    uiFontFamily: typed.uiFontFamily.trim(),
    defaultThinkingLevel: defaultThinkingLevel?.trim() ? defaultThinkingLevel : null,
    language: normalizeLanguageSetting(stored.language, languages),
    shortcuts: normalizeKeyboardShortcuts(stored.shortcuts),
    voiceModel: getVoiceModel(stored.voiceModel)?.id ?? null,
    voicePrecision: isVoicePrecision(voicePrecision) ? voicePrecision : DEFAULT_SETTINGS.voicePrecision,
    voiceDevice: isVoiceDevice(voiceDevice) ? voiceDevice : DEFAULT_SETTINGS.voiceDevice,
  };
}
