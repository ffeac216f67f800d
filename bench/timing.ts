/*
 * Gives the benchmarks their clocks: plain timers for work that can be awaited, and probes that
 * are placed in a page or host before the work and read after it. The page probes return a handle
 * to an object that goes on changing in the page, so they must be installed before the action they
 * measure.
 */
import { join } from "node:path";
import type { App } from "@test/support/app";
import type { Page } from "playwright-core";
import { expect } from "vitest";

const ROUNDS = 5;
const LARGE_ANSWER = 50_000;

export async function millisecondsOf(work: () => unknown): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

export async function bestOf(work: () => unknown): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) times.push(await millisecondsOf(work));
  return Math.min(...times);
}

export function median(values: number[]): number {
  // Sorts a copy. With an even count it takes the upper of the two middle values, so 1, 2, 3, 4
  // give 3. An empty list gives NaN, which fails every upper limit.
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;
}

/** The longest wait for a frame while `work` runs. */
export async function longestFrame(page: Page, work: () => Promise<unknown>): Promise<number> {
  const watch = await page.evaluateHandle(() => {
    const watch = { longest: 0, last: performance.now(), running: true };
    requestAnimationFrame(function onFrame() {
      watch.longest = Math.max(watch.longest, performance.now() - watch.last);
      watch.last = performance.now();
      if (watch.running) requestAnimationFrame(onFrame);
    });
    return watch;
  });
  await work();
  // Clearing the flag ends the loop at its next frame; without that it would run on beside later
  // measurements.
  return watch.evaluate((watch) => Math.round(Object.assign(watch, { running: false }).longest));
}

/** Until it is painted what a click leads to: from the last large answer, or from the click if the page knew it all. */
export async function paintMilliseconds(
  page: Page,
  selector: string,
  open: () => Promise<void>,
): Promise<number> {
  const painted = await page.evaluateHandle(
    ({ largeAnswer, selector }) => {
      const { get } = Object.getOwnPropertyDescriptor(MessageEvent.prototype, "data")!;
      // Zero means that neither the click nor a large answer has come, and the observer ignores
      // changes until then.
      let since = 0;
      addEventListener("click", () => (since = performance.now()), { capture: true, once: true });
      // Reading a message's data is the moment the page takes up an answer, so a large one
      // restarts the clock there. The original getter is put back once the time is known, or each
      // call would wrap the last.
      Object.defineProperty(MessageEvent.prototype, "data", {
        configurable: true,
        get() {
          const data = get!.call(this);
          if ((data.length ?? data.byteLength ?? 0) > largeAnswer) since = performance.now();
          return data;
        },
      });
      return {
        time: new Promise<number>((resolve) => {
          const observer = new MutationObserver(() => {
            // The selector must match nothing in the view that is being left, or the first change
            // after the click would end the wait.
            if (!since || !document.querySelector(selector)) return;
            observer.disconnect();
            requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - since)));
          });
          observer.observe(document.body, { childList: true, subtree: true });
        }).finally(() => Object.defineProperty(MessageEvent.prototype, "data", { configurable: true, get })),
      };
    },
    { largeAnswer: LARGE_ANSWER, selector },
  );
  await open();
  return painted.evaluate(({ time }) => time);
}

/** How long each key takes from now on, until what it changed is laid out. */
export const keyTimes = (page: Page) =>
  page.evaluateHandle(() => {
    const times: number[] = [];
    let pressed = 0;
    // Listens in the capture phase, ahead of the handlers on the field, so that their work is
    // counted.
    addEventListener("keydown", () => (pressed = performance.now()), true);
    addEventListener("input", () =>
      setTimeout(() => {
        // Asking for a box forces the pending layout, which then falls within the time.
        document.body.getBoundingClientRect();
        times.push(performance.now() - pressed);
      }),
    );
    return times;
  });

/** The environment of a host that answers `hostBlockMs`. */
export const MEASURED_HOST = { NODE_OPTIONS: `--require "${join(import.meta.dirname, "host-blocks.cjs")}"` };

/** The longest block of the host's event loop since the last call. */
export async function hostBlockMs({ process, output }: App): Promise<number> {
  const reports = () => [...output().matchAll(/longest block: (\d+)/g)];
  const { length } = reports();
  process.kill("SIGUSR2");
  // The output keeps the reports of earlier calls, so the new one is known by the count having
  // grown by one.
  await expect.poll(reports).toHaveLength(length + 1);
  return Number(reports().at(-1)![1]);
}
