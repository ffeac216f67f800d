import { launchApp, spawnHost } from "@test/support/app";
import { commandLineOf, descendantsOf, isRunning, processesNaming } from "@test/support/processes";
import { tempDir } from "@test/support/sandbox";
import { expect, test, vi } from "vitest";

const ofType = (host: number, type: string) =>
  descendantsOf(host).filter((pid) => commandLineOf(pid).includes(type));

/** What has to exist for each moment of a start to have come. */
const MOMENTS = { "is spawned": "--remote-debugging-pipe", "has a page": "--type=renderer" };

const cases = ["host", "browser"].flatMap((victim) =>
  Object.entries(MOMENTS).map(([moment, sign]) => ({ victim, moment, sign })),
);

test.each(cases)("the $victim is killed as the browser $moment", async ({ victim, sign }) => {
  const first = await spawnHost({ workspace: tempDir("harbour") });
  const host = first.process.pid!;
  await vi.waitUntil(() => ofType(host, sign).length > 0, { timeout: 45_000, interval: 5 });
  process.kill(victim === "host" ? host : ofType(host, "--remote-debugging-pipe")[0]!, "SIGKILL");
  await first.exited;
  await expect.poll(() => processesNaming(first.dataDir)).toEqual([]);

  const { page } = await launchApp({ dataDir: first.dataDir, workspace: tempDir("next") });
  await page.locator("[data-view=project]").waitFor();
});

test("a start works while the browser of a killed host is still there", async () => {
  const first = await launchApp({ workspace: tempDir("harbour") });
  const left = descendantsOf(first.process.pid!);
  const [browser] = ofType(first.process.pid!, "--remote-debugging-pipe");
  // Held as a busy machine would hold it, long enough for the next one to find the profile taken.
  process.kill(browser!, "SIGSTOP");
  first.process.kill("SIGKILL");
  await first.exited;
  const next = launchApp({ dataDir: first.dataDir });
  setTimeout(() => isRunning(browser!) && process.kill(browser!, "SIGCONT"), 3000);

  await (await next).page.locator("[data-view=project]").waitFor();
  await expect.poll(() => left.filter(isRunning)).toEqual([]);
});

test("a killed page comes back, and its lost edits hold no quit", async () => {
  const app = await launchApp({ workspace: tempDir("harbour") });
  await app.page.locator("[data-view=project]").waitFor();
  await app.page.evaluate(() => oruDesktop.ui.setEditorDirty(true, "notes.md"));
  const pages = () => ofType(app.process.pid!, "--type=renderer");
  const killed = pages();
  for (const pid of killed) process.kill(pid, "SIGKILL");
  await expect.poll(() => pages().some((pid) => !killed.includes(pid))).toBe(true);
  expect(await app.quit()).toBe(0);
  await expect.poll(() => processesNaming(app.dataDir)).toEqual([]);
});
