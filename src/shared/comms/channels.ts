/*
 * Declares one channel for all comms requests; their `kind` tells them apart.
 */
import { answered } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";
import type { CommsEnvelope, CommsRequest } from "./comms-request";

export const commsChannels = {
  request: request("comms:request", answered<CommsRequest>()).returns<CommsEnvelope>(),
};
