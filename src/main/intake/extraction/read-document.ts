import { fork } from "node:child_process";
import { resourcePath } from "@main/util/installation";
import { extensionOf } from "@shared/intake/file-intake";
import type { DocumentInput, ExtractedDocument, ExtractionReply } from "./extraction";

const TIMEOUT_MS = 120_000;

export type ReadDocument = (
  name: string,
  bytes: Uint8Array,
  signal: AbortSignal,
) => Promise<ExtractedDocument>;

/**
 * Reads a document in a process of its own, so that a hostile or huge one can neither stall nor end the host. Fails with
 * "paused", "timeout" or "unreadable".
 */
export const readIntakeDocument: ReadDocument = (name, bytes, signal) =>
  new Promise((resolve, reject) => {
    const pause = () => settle(() => reject(new Error("paused")));
    if (signal.aborted) return reject(new Error("paused"));

    const reader = fork(resourcePath("file-intake-process.js"), {
      execArgv: [],
      // Only PDFs are drawn with the system's fonts. Listing them takes as long as reading a small picture.
      env: { ...process.env, ...(extensionOf(name) !== "pdf" && { DISABLE_SYSTEM_FONTS_LOAD: "1" }) },
      serialization: "advanced",
      // What the readers of documents complain about is nobody's concern.
      stdio: ["ignore", "ignore", "ignore", "ipc"],
    });
    const fail = (message: string) => settle(() => reject(new Error(message)));
    const timer = setTimeout(fail, TIMEOUT_MS, "timeout");
    signal.addEventListener("abort", pause);

    /** The first outcome counts; a promise ignores the later ones. */
    function settle(outcome: () => void): void {
      clearTimeout(timer);
      signal.removeEventListener("abort", pause);
      reader.kill("SIGKILL");
      outcome();
    }

    reader.on("message", (reply: ExtractionReply) => {
      if ("error" in reply) fail(reply.error);
      else settle(() => resolve(reply.result));
    });
    reader.on("error", () => fail("unreadable"));
    reader.on("exit", () => fail("unreadable"));
    reader.send({ name, bytes } satisfies DocumentInput);
  });
