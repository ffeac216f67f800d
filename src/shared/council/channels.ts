import { unchecked } from "@shared/ipc/arguments";
import { event, request } from "@shared/ipc/declare";

export const councilChannels = {
  detect: request("council:detect").returns<unknown>(),
  runConsultants: request("council:run-consultants", unchecked).returns<unknown>(),
  arbiter: request("council:arbiter", unchecked).returns<unknown>(),
  onProgress: event("event:council-progress").carries<unknown>(),
};
