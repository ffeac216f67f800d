import { record, text } from "@shared/ipc/arguments";
import { event, request } from "@shared/ipc/declare";
import { z } from "zod";
import { VOICE_PRECISIONS } from "./voice-models";
import type { VoiceProgressEvent, VoiceStatus } from "./voice-status";

const precision = z.enum(VOICE_PRECISIONS, { error: "precision must be int8 or fp16" });
const installRequest = record("install request", { modelId: text("modelId"), precision });
const selectRequest = record("select request", {
  modelId: z.string({ error: "modelId must be a string or null" }).nullable(),
  precision,
});

export const voiceChannels = {
  status: request("voice:status").returns<VoiceStatus>(),
  /** Answers when the download has ended. */
  install: request("voice:install", installRequest).returns<VoiceStatus>(),
  cancel: request("voice:cancel").returns<void>(),
  remove: request("voice:remove", text("modelId")).returns<VoiceStatus>(),
  select: request("voice:select", selectRequest).returns<VoiceStatus>(),
  onProgress: event("event:voice-progress").carries<VoiceProgressEvent>(),
  onShortcut: event("event:voice-shortcut").carries<null>(),
};
