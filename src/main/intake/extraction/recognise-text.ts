import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import { setTimeout } from "node:timers/promises";
import threads from "node:worker_threads";
import { imageMeta } from "image-meta";
import type { Worker } from "tesseract.js";
import { MAX_PIXELS, THREAD_LIMITS } from "./extraction";
import { isSure, type Recognition, readTurned, withOrientation } from "./read-turned";
import { waysToTurn } from "./way-up";

export interface PictureText {
  text: string;
  /**
   * Where that is hardly sure, and the picture seems to lie on its side or on its head: answers its text as it is turned
   * right, or else the same one again. To be called once all of the document is read, since it only takes the time that
   * is left.
   */
  turn?(): Promise<string>;
}

/** Answers the text that a picture shows; fails for one that has no size, or too much of it. */
export type RecogniseText = (image: Uint8Array) => Promise<PictureText>;

/** Since the thread began: a document that takes much longer counts as unreadable. */
const TURNING_ENDS_MS = 90_000;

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
  const start = () => (engine ??= startEngine());
  const read = async (image: Buffer) => (await (await start()).recognize(image)).data;
  async function turn(image: Uint8Array, asItIs: Recognition, ways: number[]): Promise<string> {
    const left = TURNING_ENDS_MS - performance.now();
    if (left <= 0) return asItIs.text;
    const late = setTimeout(left, asItIs.text, { ref: false });
    return Promise.race([late, readTurned(image, asItIs, ways, read).catch(() => asItIs.text)]);
  }
  try {
    return await work(async (image) => {
      const { width, height, orientation } = imageMeta(image);
      if (!width || !height || width * height > MAX_PIXELS) throw new Error("No picture of a usable size.");
      // To look at the picture takes no time of its own while the engine reads it, but would hold up the engine's start.
      await start();
      const [found, ways] = await Promise.all([
        read(orientation ? withOrientation(image, orientation) : Buffer.from(image)),
        waysToTurn(image).catch(() => []),
      ]);
      if (isSure(found) || ways.length === 0) return { text: found.text };
      return { text: found.text, turn: () => turn(image, found, ways) };
    });
  } finally {
    await (await engine)?.terminate();
  }
}
