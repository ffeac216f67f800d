// The thread that writes into the index of the comms tool.
import { parentPort, workerData } from "node:worker_threads";
import { CLOSE, type ThreadReply } from "@main/util/thread-client";
import { errorMessage } from "@shared/util/errors";
import { openIndex, type WritableIndex } from "./index-writing";
import { write } from "./operations";
import type { WriteRequest } from "./written-kinds";

/**
 * Opened by the first request; if that fails, the caller gets the error and the next request tries
 * again.
 */
let index: WritableIndex | undefined;

function answer({ id, input }: { id: number; input: WriteRequest }): ThreadReply {
  try {
    index ??= openIndex(workerData.indexPath);
    return { id, value: write(index, input) };
  } catch (error) {
    // The id lets the caller match the failure to its request, and the thread lives on.
    return { id, message: errorMessage(error) };
  }
}

parentPort?.on("message", (request: { id: number; input: WriteRequest } | typeof CLOSE) => {
  if (request !== CLOSE) return parentPort?.postMessage(answer(request));
  // There is nothing to close if no request ever came.
  index?.db.close();
  parentPort?.close();
});
