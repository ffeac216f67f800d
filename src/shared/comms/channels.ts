import { answered } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";
import type { CommsEnvelope, CommsRequest } from "./comms-request";

const COMMS_CHANNEL = "comms:request";

export const commsChannels = {
  request: request(COMMS_CHANNEL, answered<CommsRequest>()).returns<CommsEnvelope>(),
};
