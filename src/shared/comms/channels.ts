import { unchecked } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";

export const commsChannels = {
  request: request("comms:request", unchecked).returns<unknown>(),
};
