import { resourcePath } from "@main/util/installation";
import { createThreadClient } from "@main/util/thread-client";
import type { CommsEnvelope } from "@shared/comms/comms-request";
import { commsIndexPath } from "../index/index-path";
import type { WriteRequest } from "./written-kinds";

/**
 * Writes the owner's decisions into the index of the comms tool, in a thread: while the tool writes, the index stays
 * locked for seconds.
 */
export class CommsWriter {
  private readonly thread;

  constructor(indexPath: string = commsIndexPath()) {
    this.thread = createThreadClient<{ input: WriteRequest }>(resourcePath("comms-writer-thread.js"), {
      name: "Comms writer",
      workerData: { indexPath },
    });
  }

  write(input: WriteRequest): Promise<CommsEnvelope> {
    return this.thread.call({ input }) as Promise<CommsEnvelope>;
  }

  close(): void {
    this.thread.close();
  }
}
