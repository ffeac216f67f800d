import { text, unchecked } from "@shared/ipc/arguments";
import { event, request } from "@shared/ipc/declare";

export const copilotChannels = {
  get: request("copilot:get").returns<unknown>(),
  setup: request("copilot:setup").returns<unknown>(),
  send: request("copilot:send", unchecked).returns<unknown>(),
  stop: request("copilot:stop").returns<unknown>(),
  remember: request("copilot:remember", text("text")).returns<unknown>(),
  forget: request("copilot:forget", text("id")).returns<unknown>(),
  clear: request("copilot:clear").returns<unknown>(),
  onChanged: event("copilot:changed").carries<unknown>(),
};

export const copilotNavigationChannels = {
  status: request("copilot-navigation:status").returns<unknown>(),
  resolve: request("copilot-navigation:resolve", unchecked).returns<unknown>(),
  commit: request("copilot-navigation:commit", text("token")).returns<unknown>(),
  finish: request("copilot-navigation:finish", text("token"), unchecked).returns<unknown>(),
  cancel: request("copilot-navigation:cancel", text("id")).returns<unknown>(),
  transcribe: request("copilot-navigation:transcribe", unchecked).returns<unknown>(),
  onAssessment: event("copilot-navigation:assessment").carries<unknown>(),
};
