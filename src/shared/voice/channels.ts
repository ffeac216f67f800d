import { text, unchecked } from "@shared/ipc/arguments";
import { event, request } from "@shared/ipc/declare";

export const voiceChannels = {
  status: request("voice:status").returns<unknown>(),
  install: request("voice:install", unchecked).returns<unknown>(),
  cancel: request("voice:cancel").returns<unknown>(),
  remove: request("voice:remove", text("modelId")).returns<unknown>(),
  select: request("voice:select", unchecked).returns<unknown>(),
  onProgress: event("event:voice-progress").carries<unknown>(),
  onShortcut: event("event:voice-shortcut").carries<null>(),
};
