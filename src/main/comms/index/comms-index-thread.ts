// The thread that reads the index: a hundred thousand messages take longer than the host may wait.
import { statSync } from "node:fs";
import { parentPort, workerData } from "node:worker_threads";
import { CLOSE, type ThreadReply } from "@main/util/thread-client";
import { errorMessage } from "@shared/util/errors";
import { CommsEngine } from "./comms-engine";
import { commsIndexPath } from "./index-path";
import type { PortedRequest } from "./ported-kinds";

const { indexPath = commsIndexPath() } = workerData as { indexPath?: string };

let open: { engine: CommsEngine; file: number } | undefined;

function close(): void {
  open?.engine.close();
  open = undefined;
}

/** A renewed copy of the index takes the old file's place, which an open connection doesn't notice. */
function currentEngine(): CommsEngine {
  const file = statSync(indexPath, { throwIfNoEntry: false })?.ino ?? 0;
  if (open?.file !== file) close();
  open ??= { engine: new CommsEngine(indexPath), file };
  return open.engine;
}

function answer(id: number, input: PortedRequest): ThreadReply {
  try {
    return { id, value: currentEngine().request(input) };
  } catch (error) {
    return { id, message: errorMessage(error) };
  }
}

parentPort?.on("message", (request: { id: number; input: PortedRequest } | typeof CLOSE) => {
  if (request !== CLOSE) return parentPort?.postMessage(answer(request.id, request.input));
  close();
  parentPort?.close();
});
