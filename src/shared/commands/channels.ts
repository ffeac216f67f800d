import { request } from "@shared/ipc/declare";

export const oruCommandsChannels = {
  list: request("commands:list").returns<unknown>(),
};
