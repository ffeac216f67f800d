import { text, unchecked } from "@shared/ipc/arguments";
import { event, message, request } from "@shared/ipc/declare";
import { z } from "zod";

export const oruChannels = {
  start: request("oru:start", unchecked).returns<unknown>(),
  stop: request("oru:stop").returns<unknown>(),
  restart: request("oru:restart", unchecked).returns<unknown>(),
  getStatus: request("oru:status").returns<unknown>(),
  detectInstallations: request("oru:detect-installations", unchecked).returns<unknown>(),
};

export const commandsChannels = {
  prompt: request("oru:prompt", text("message"), unchecked).returns<unknown>(),
  steer: request("oru:steer", text("message"), unchecked, unchecked).returns<unknown>(),
  followUp: request("oru:follow-up", text("message"), unchecked).returns<unknown>(),
  abort: request("oru:abort").returns<unknown>(),
  bash: request("oru:bash", text("command")).returns<unknown>(),
  abortBash: request("oru:abort-bash").returns<unknown>(),
};

export const uiChannels = {
  respondSelect: request("ui:select-response", text("id"), text("value")).returns<unknown>(),
  respondConfirm: request("ui:confirm-response", text("id"), unchecked).returns<unknown>(),
  respondInput: request("ui:input-response", text("id"), text("value")).returns<unknown>(),
  respondEditor: request("ui:editor-response", text("id"), text("value")).returns<unknown>(),
  flushPendingPrompts: request("ui:pending-flush", text("workspaceId")).returns<unknown>(),
  getPendingPrompts: request("ui:pending-get").returns<unknown>(),
  setEditorDirty: message("ui:editor-dirty-set", z.boolean().catch(false), z.string().nullable().catch(null)),
};

export const engineEvents = {
  onEvent: event("event:oru").carries<unknown>(),
  onPendingPrompts: event("event:pending-prompts").carries<unknown>(),
};
