/*
 * Checks that neither the window nor the host stalls during heavy voice work: installing a large
 * model file, reading it in a worker, and a long dictation. Each job runs inside
 * `expectNothingBlocked`, which takes the page's longest frame and the host's longest block and
 * holds both to a limit.
 */
import { pipeline } from "node:stream/promises";
import { ENCODER_FILE } from "@test/stand-ins/speech/hub";
import type { App } from "@test/support/app";
import { openDictation, PATIENTLY, SET_UP, START, STOP } from "@test/window/voice/open-dictation";
import { expect, it } from "vitest";
import { hostBlockMs, longestFrame, MEASURED_HOST } from "./timing";

const BLOCK_LIMIT_MS = 50;
/** The browser compiles the speech runtime in the page's own process, whose memory is locked for that. */
const COMPILING_FRAME_LIMIT_MS = 150;
const FILE_MB = 500;
/** So much that the last pass of a long dictation is measured: half a minute. */
const PHRASES = 50;

const openMeasured = () => openDictation(undefined, MEASURED_HOST);

async function expectNothingBlocked(
  what: string,
  app: App,
  work: () => Promise<unknown>,
  frameLimitMs = BLOCK_LIMIT_MS,
) {
  // This reading is thrown away; the one taken after the work is reported and judged.
  await hostBlockMs(app);
  const frameMs = await longestFrame(app.page, work);
  const hostMs = await hostBlockMs(app);
  console.info(`${what}: longest frame ${frameMs} ms, the host's longest block ${hostMs} ms`);
  expect.soft(frameMs).toBeLessThan(frameLimitMs);
  expect.soft(hostMs).toBeLessThan(BLOCK_LIMIT_MS);
}

it("downloads a large model file", async () => {
  const app = await openMeasured();
  await app.button(SET_UP).click();
  const row = app.page.getByRole("listitem", { name: "Whisper Small" });
  // Set up before the click, so that the request which the click causes can't slip past. It is
  // awaited only afterwards, as there is nothing to wait for until then.
  const requested = app.hub.takeOver(ENCODER_FILE);
  await row.getByRole("button", { name: "Install" }).click();
  const response = await requested;
  await expectNothingBlocked(`downloading ${FILE_MB} MB`, app, async () => {
    // One buffer of 1 MiB is sent 500 times, so the test needn't hold the whole file. `pipeline`
    // keeps to the receiver's pace and ends the response.
    await pipeline(Array(FILE_MB).fill(Buffer.alloc(2 ** 20, 1)), response);
    await app.page.getByText("In use", { exact: true }).waitFor(PATIENTLY);
  });
  await expectNothingBlocked("serving it to a worker", app, async () => {
    const script = `fetch("oru-voice://model/whisper-small/${ENCODER_FILE}")
      .then((response) => response.arrayBuffer()).then(({ byteLength }) => postMessage(byteLength))`;
    // The worker posts back only the length, which spares the page from receiving 500 MB itself.
    const bytes = await app.page.evaluate((script) => {
      const worker = new Worker(URL.createObjectURL(new Blob([script])));
      return new Promise((resolve) => worker.addEventListener("message", ({ data }) => resolve(data)));
    }, script);
    expect(bytes).toBe(FILE_MB * 2 ** 20);
  });
});

it("recognises speech", async () => {
  const app = await openMeasured();
  await app.useModel("whisper-base");
  await expectNothingBlocked(
    "the first dictation",
    app,
    async () => {
      await app.button(START).click();
      for (let phrase = 0; phrase < PHRASES; phrase++) await app.recordPhrase();
      await app.button(STOP).click();
      // Waiting for the start button to return keeps the work that follows the stop inside the
      // measurement.
      await app.button(START).waitFor(PATIENTLY);
    },
    COMPILING_FRAME_LIMIT_MS,
  );
  expect(await app.box.inputValue()).toContain("hello world");
});
