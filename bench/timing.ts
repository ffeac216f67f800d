import type { Page } from "playwright-core";

const ROUNDS = 5;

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
  return watch.evaluate((watch) => Math.round(Object.assign(watch, { running: false }).longest));
}
