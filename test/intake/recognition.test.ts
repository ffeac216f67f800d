import threads from "node:worker_threads";
import { THREAD_LIMITS } from "@main/intake/extraction/extraction";
import { withTextRecognition } from "@main/intake/extraction/recognise-text";
import { expect, test } from "vitest";
import { scan } from "./documents";

test("the thread that recognises text has the limits of the one that reads the document", async () => {
  const limits: unknown[] = [];
  threads.Worker = class extends threads.Worker {
    constructor(script: string | URL, options?: threads.WorkerOptions) {
      super(script, options);
      limits.push(options?.resourceLimits);
    }
  };
  await withTextRecognition((recognise) => recognise(scan("Harbour ticket")));
  expect(limits).toEqual([THREAD_LIMITS]);
});
