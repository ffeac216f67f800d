/*
 * Runs the real text recognition on drawn pictures. One test watches which limits its worker
 * thread gets; the other checks which pictures are read a second time.
 */
import threads from "node:worker_threads";
import { THREAD_LIMITS } from "@main/intake/extraction/extraction";
import { withTextRecognition } from "@main/intake/extraction/recognise-text";
import { createCanvas } from "@napi-rs/canvas";
import { expect, test } from "vitest";
import { ON_ITS_HEAD, ON_ITS_SIDE, scan } from "./documents";

test("the thread that recognises text has the limits of the one that reads the document", async () => {
  const limits: unknown[] = [];
  // `extends` is evaluated before the assignment, so the subclass has the real `Worker` as its
  // parent: threads still start, and their limits are noted on the way.
  threads.Worker = class extends threads.Worker {
    constructor(script: string | URL, options?: threads.WorkerOptions) {
      super(script, options);
      limits.push(options?.resourceLimits);
    }
  };
  await withTextRecognition((recognise) => recognise(scan("Harbour ticket")));
  // One entry in the list also means that one thread was started.
  expect(limits).toEqual([THREAD_LIMITS]);
});

/**
 * Many strokes, but no letters. The remainders scatter them the same way on each run: reed 1
 * starts at x 61 and ends at (97, 53), with hue 88 and lightness 57%.
 */
function photoOfReeds(): Buffer {
  const canvas = createCanvas(600, 400);
  const context = canvas.getContext("2d");
  for (let reed = 0; reed < 600; reed++) {
    context.strokeStyle = `hsl(${80 + (reed % 7) * 8} 50% ${20 + ((reed * 37) % 60)}%)`;
    context.lineWidth = 4;
    context.beginPath();
    context.moveTo((reed * 61) % 600, 400);
    context.quadraticCurveTo((reed * 61) % 600, 200, (reed * 97) % 600, (reed * 53) % 300);
    context.stroke();
  }
  return canvas.toBuffer("image/jpeg");
}

test("reads again only what shows print on its side or on its head", async () => {
  const words = "The ferry leaves at nine";
  // The last two are the counterexamples: neither poor legibility nor a lack of words is a reason
  // to read again.
  const pictures: [name: string, picture: Buffer, again: boolean][] = [
    ["on its side", scan(words, "png", ON_ITS_SIDE), true],
    ["on its head", scan(words, "png", ON_ITS_HEAD), true],
    ["upright, but hardly legible", scan(words, "png", { lie: [1, 0, -0.7, 1, 150, 0] }), false],
    ["without words", photoOfReeds(), false],
  ];
  await withTextRecognition(async (recognise) => {
    for (const [name, picture, again] of pictures) {
      const found = await recognise(picture);
      // A result has `turn` when the picture was read again, so its presence is what counts. The
      // message shows the text found.
      expect("turn" in found, `${name}: ${found.text}`).toBe(again);
    }
  });
});
