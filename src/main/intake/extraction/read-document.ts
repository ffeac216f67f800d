import { Worker } from "node:worker_threads";
import { resourcePath } from "@main/util/installation";
import {
  type DocumentInput,
  type ExtractedDocument,
  type ExtractionReply,
  THREAD_LIMITS,
} from "./extraction";

const TIMEOUT_MS = 120_000;
/** A thread's own limit leaves out what it unpacks into buffers; a few kilobytes of PDF can become gigabytes there. */
const MAX_GROWTH_BYTES = 1_500_000_000;
const WATCH_INTERVAL_MS = 200;

export type ReadDocument = (
  name: string,
  bytes: Uint8Array,
  signal: AbortSignal,
) => Promise<ExtractedDocument>;

/**
 * Reads a document in a thread of its own, so that a hostile or huge one can neither stall nor exhaust the host.
 * The bytes move there, and are gone here. Fails with "paused", "timeout" or "unreadable".
 */
export const readIntakeDocument: ReadDocument = (name, bytes, signal) =>
  new Promise((resolve, reject) => {
    const pause = () => settle(() => reject(new Error("paused")));
    if (signal.aborted) return reject(new Error("paused"));

    const thread = new Worker(resourcePath("file-intake-worker.js"), {
      workerData: { name, bytes } satisfies DocumentInput,
      // A copy would take its time. Small buffers share their memory, and can't move.
      transferList: bytes.byteLength === bytes.buffer.byteLength ? [bytes.buffer as ArrayBuffer] : [],
      resourceLimits: THREAD_LIMITS,
      // What the readers of documents complain about is nobody's concern.
      stdout: true,
      stderr: true,
    });
    const fail = (message: string) => settle(() => reject(new Error(message)));
    const timer = setTimeout(fail, TIMEOUT_MS, "timeout");
    const memoryBefore = process.memoryUsage.rss();
    const watch = setInterval(() => {
      if (process.memoryUsage.rss() - memoryBefore > MAX_GROWTH_BYTES) fail("unreadable");
    }, WATCH_INTERVAL_MS);
    signal.addEventListener("abort", pause);

    /** The first outcome counts; a promise ignores the later ones. */
    function settle(outcome: () => void): void {
      clearTimeout(timer);
      clearInterval(watch);
      signal.removeEventListener("abort", pause);
      void thread.terminate();
      outcome();
    }

    thread.on("message", (reply: ExtractionReply) => {
      if ("error" in reply) fail(reply.error);
      else settle(() => resolve(reply.result));
    });
    thread.on("error", () => fail("unreadable"));
    thread.on("exit", (code) => {
      if (code !== 0) fail("unreadable");
    });
  });
