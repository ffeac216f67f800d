/*
 * Checks what the app's host process costs while nobody uses it. It starts the app with a past
 * session in the workspace, waits until the start has settled, and then reads processor time and
 * memory from Linux's /proc, which is why other systems skip the test. A bare Node process gives
 * the reported memory a scale.
 */
import { execFileSync } from "node:child_process";
import { readFileSync } from "node:fs";
import { setTimeout as delay } from "node:timers/promises";
import { launchApp } from "@test/support/app";
import { installEngine } from "@test/support/engine";
import { tempDir } from "@test/support/sandbox";
import { expect, it } from "vitest";

/** In its first minute the host still wakes a few times. */
const SETTLE_MS = 75_000;
const REST_MS = 10_000;
const MEGABYTE = 1024 * 1024;

it.runIf(process.platform === "linux")("the host rests with a workspace open", async () => {
  const [home, workspace] = [tempDir("home"), tempDir("harbour")];
  installEngine({}, { home }).pastSession({ cwd: workspace, messages: ["Hello", "Hi"] });
  const host = (await launchApp({ home, workspace })).process;
  const read = (file: string) => readFileSync(`/proc/${host.pid}/${file}`, "utf8");
  // The first number in schedstat is the time on the processor in nanoseconds; parseInt stops at
  // the space after it.
  const busyMs = () => Number.parseInt(read("schedstat"), 10) / 1e6;

  await delay(SETTLE_MS);
  const before = busyMs();
  await delay(REST_MS);
  const spentMs = busyMs() - before;
  // VmRSS is given in units of 1024 bytes. Without a match the result is NaN, which fails the
  // limit below.
  const bytes = Number(/VmRSS:\s*(\d+)/.exec(read("status"))?.[1]) * 1024;
  const bareBytes = Number(execFileSync(process.execPath, ["-p", "String(process.memoryUsage.rss())"]));

  console.info(
    `at rest: ${(bytes / MEGABYTE).toFixed(0)} MB, ${(bytes / bareBytes).toFixed(1)} times a bare Node;`,
    `${spentMs.toFixed(1)} ms of processor time in ${REST_MS / 1000} s`,
  );
  expect.soft(bytes).toBeLessThan(100 * MEGABYTE);
  // A thousandth of the 10,000 ms leaves less than 10 ms of work.
  expect.soft(spentMs / REST_MS).toBeLessThan(0.001);
});
