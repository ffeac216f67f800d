import { text, unchecked } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";

export const modelChannels = {
  set: request("model:set", text("provider"), text("modelId")).returns<unknown>(),
  cycle: request("model:cycle").returns<unknown>(),
  listAvailable: request("model:list-available").returns<unknown>(),
};

export const thinkingChannels = {
  setLevel: request("thinking:set-level", text("level")).returns<unknown>(),
  cycleLevel: request("thinking:cycle-level").returns<unknown>(),
};

export const modelsChannels = {
  read: request("models:read").returns<unknown>(),
  write: request("models:write", unchecked, unchecked).returns<unknown>(),
};
