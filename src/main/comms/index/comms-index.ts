import { SHARE_ENV } from "node:worker_threads";
import { resourcePath } from "@main/util/installation";
import { createThreadClient } from "@main/util/thread-client";
import type { CommsEnvelope } from "@shared/comms/comms-request";
import type { PortedRequest } from "./ported-kinds";

export interface CommsIndex {
  request(input: PortedRequest): Promise<CommsEnvelope>;
  close(): void;
}

/** Reads the index in a thread, which starts with the first request: a large index takes its time. */
export function createCommsIndex(indexPath?: string): CommsIndex {
  const { call, close } = createThreadClient<{ input: PortedRequest }>(
    resourcePath("comms-index-thread.js"),
    {
      name: "Comms engine",
      workerData: { indexPath },
      // The user's keys arrive in the host's environment after the start.
      env: SHARE_ENV,
    },
  );
  return { request: (input) => call({ input }) as Promise<CommsEnvelope>, close };
}
