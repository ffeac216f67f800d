import { createEmitter } from "@shared/util/emitter";

export type VoiceShortcutCommand = "hold" | "release" | "toggle";

const commands = createEmitter<[VoiceShortcutCommand]>();

/** Carries the dictation keys to the microphone button. */
export const onVoiceShortcut = commands.on;
export const sendVoiceShortcut = commands.emit;
