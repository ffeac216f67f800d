import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import threads from "node:worker_threads";
import { imageMeta } from "image-meta";
import type { Worker } from "tesseract.js";
import { MAX_PIXELS, THREAD_LIMITS } from "./extraction";

/** Answers the text that a picture shows; fails for one that has no size, or too much of it. */
export type RecogniseText = (image: Uint8Array) => Promise<string>;

const NEURAL_NETWORK_ONLY = 1;

async function startEngine(): Promise<Worker> {
  // The library recognises in another thread, which it starts without limits.
  threads.Worker = class extends threads.Worker {
    constructor(script: string | URL, options?: threads.WorkerOptions) {
      super(script, { ...options, resourceLimits: THREAD_LIMITS });
    }
  };
  const { createWorker } = await import("tesseract.js");
  const languages = dirname(createRequire(import.meta.url).resolve("@tesseract.js-data/eng/package.json"));
  return createWorker("eng", NEURAL_NETWORK_ONLY, {
    langPath: join(languages, "4.0.0"),
    cacheMethod: "none",
    logger() {},
    // Without it, a broken picture is a fault that nobody catches.
    errorHandler() {},
  });
}

/** The engine starts with the first picture, serves all of one document, and ends with it. */
export async function withTextRecognition<Result>(
  work: (recognise: RecogniseText) => Promise<Result>,
): Promise<Result> {
  let engine: Promise<Worker> | undefined;
  try {
    return await work(async (image) => {
      const { width, height } = imageMeta(image);
      if (!width || !height || width * height > MAX_PIXELS) throw new Error("No picture of a usable size.");
      engine ??= startEngine();
      const { data } = await (await engine).recognize(Buffer.from(image));
      return data.text;
    });
  } finally {
    await (await engine)?.terminate();
  }
}
