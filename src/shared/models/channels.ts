/*
 * Declares the requests for choosing a model, setting the thinking level, and reading or writing
 * the models file. Each one joins a channel name with the checks of its arguments and the type of
 * its reply. That type exists only for the compiler: `returns` gets no value with which to test a
 * reply.
 */
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import type { ResponseTo, RpcResponse } from "@shared/engine/rpc";
import { text } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";
import { z } from "zod";
import type { ModelsConfig } from "./models-config";
import type { ModelsReadResult, ModelsWriteResult } from "./models-file";

export const modelChannels = {
  set: request("model:set", text("provider"), text("modelId")).returns<RpcResponse>(),
  cycle: request("model:cycle").returns<RpcResponse>(),
  listAvailable: request("model:list-available").returns<ResponseTo<"get_available_models">>(),
};

export const thinkingChannels = {
  setLevel: request("thinking:set-level", text("level")).returns<RpcResponse>(),
  cycleLevel: request("thinking:cycle-level").returns<RpcResponse>(),
};

/**
 * `z.custom` without a check function lets every value pass, so both types of `write` are only
 * claimed here.
 */
export const modelsChannels = {
  read: request("models:read").returns<ModelsReadResult>(),
  // The handler checks both arguments itself: a bad one is reported in the reply.
  write: request(
    "models:write",
    z.custom<ModelsConfig>(),
    z.custom<AgentEngineKind>(),
  ).returns<ModelsWriteResult>(),
};
