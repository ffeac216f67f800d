import type { CommsEnvelope, CommsRequest } from "@shared/comms/comms-request";

/** One function for the life of the page: what receives it reloads whenever it changes. */
export function requestComms(request: CommsRequest): Promise<CommsEnvelope> {
  return oruDesktop.comms.request(request);
}
