// The process around the thread that reads one document: a hostile one can end all of it, and the host stays up.
import { Worker } from "node:worker_threads";
import { resourcePath } from "@main/util/installation";
import { type DocumentInput, type ExtractionReply, THREAD_LIMITS } from "./extraction";

/** The thread's own limit leaves out what it unpacks into buffers; a few kilobytes of PDF can become gigabytes there. */
const MAX_MEMORY_BYTES = 1_500_000_000;
const WATCH_INTERVAL_MS = 200;

/** At once, whatever the thread is doing. */
const end = () => process.kill(process.pid, "SIGKILL");

process.once("disconnect", end);
process.once("message", (workerData: DocumentInput) => {
  const thread = new Worker(resourcePath("file-intake-worker.js"), {
    workerData,
    resourceLimits: THREAD_LIMITS,
  });
  thread.on("message", (reply: ExtractionReply) => process.send?.(reply));
  thread.on("error", end);
  setInterval(() => {
    if (process.memoryUsage.rss() > MAX_MEMORY_BYTES) end();
  }, WATCH_INTERVAL_MS);
});
