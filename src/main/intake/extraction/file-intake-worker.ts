// The thread that reads one document.
import { parentPort, workerData } from "node:worker_threads";
import { extractDocument } from "./extract-document";
import type { DocumentInput, ExtractionReply } from "./extraction";

const { name, bytes }: DocumentInput = workerData;

/**
 * A failure is sent as a reply too. Thrown, it would reach the surrounding process as an error
 * event, which kills that process without an answer.
 */
const reply = await extractDocument(name, bytes).then(
  (result): ExtractionReply => ({ result }),
  (): ExtractionReply => ({ error: "unreadable" }),
);
parentPort?.postMessage(reply);
