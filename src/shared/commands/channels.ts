/*
 * Declares an argument-free request answered with command objects or plain strings.
 */
import type { EngineCommand } from "@shared/engine/rpc";
import { request } from "@shared/ipc/declare";

export const oruCommandsChannels = {
  list: request("commands:list").returns<(EngineCommand | string)[]>(),
};
