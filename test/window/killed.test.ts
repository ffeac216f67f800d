/*
 * Kills the host, its browser or its page at awkward moments, and checks that the app recovers and
 * leaves no process behind. Victims are picked from the host's descendants by a piece of their
 * command line. Leftovers are looked for by the data folder they name, or in a list of process ids
 * taken before the kill. Several tests start again on the same data folder, which shows that the
 * killed run did not block it.
 */
import { readFileSync, rmSync } from "node:fs";
import { join } from "node:path";
import { launchApp, profileOf, spawnHost } from "@test/support/app";
import { attachToPage, portFile } from "@test/support/attach";
import { installEngine } from "@test/support/engine";
import { commandLineOf, descendantsOf, isRunning, processesNaming } from "@test/support/processes";
import { tempDir } from "@test/support/sandbox";
import { expect, test, vi } from "vitest";

const ofType = (host: number, type: string) =>
  descendantsOf(host).filter((pid) => commandLineOf(pid).includes(type));

const BROWSER = "--remote-debugging-pipe";

test.each([
  { victim: "host", moment: "is spawned", sign: BROWSER },
  { victim: "host", moment: "has a page", sign: "--type=renderer" },
  { victim: "browser", moment: "is spawned", sign: BROWSER },
])("the $victim is killed as the browser $moment", async ({ victim, sign }) => {
  const first = await spawnHost({ workspace: tempDir("harbour") });
  const host = first.process.pid!;
  // Looks every 5 ms, to strike as soon as the wanted process appears. A slower poll would miss
  // the early moment.
  await vi.waitUntil(() => ofType(host, sign).length > 0, { timeout: 45_000, interval: 5 });
  process.kill(victim === "host" ? host : ofType(host, BROWSER)[0]!, "SIGKILL");
  // A browser that had its page by then is replaced, and the host lives on.
  await first.quit();
  await expect.poll(() => processesNaming(first.dataDir)).toEqual([]);

  const { page } = await launchApp({ dataDir: first.dataDir, workspace: tempDir("next") });
  await page.locator("[data-view=project]").waitFor();
});

test("a start works while the browser of a killed host is still there", async () => {
  const first = await launchApp({ workspace: tempDir("harbour") });
  // Taken while the host lives: once it is dead, its children no longer hang from its process id.
  const left = descendantsOf(first.process.pid!);
  const [browser] = ofType(first.process.pid!, BROWSER);
  // Held as a busy machine would hold it, long enough for the next one to find the profile taken.
  process.kill(browser!, "SIGSTOP");
  first.process.kill("SIGKILL");
  await first.exited;
  // Not awaited yet, as this start has to run into the halted browser, which goes on only after
  // three seconds.
  const next = launchApp({ dataDir: first.dataDir });
  // The new host may have ended the old browser by then, and signalling a process that is gone
  // would throw.
  setTimeout(() => isRunning(browser!) && process.kill(browser!, "SIGCONT"), 3000);

  await (await next).page.locator("[data-view=project]").waitFor();
  await expect.poll(() => left.filter(isRunning)).toEqual([]);
});

test("a browser that crashes gives way to another beside the working agent, but not a third time in a minute", async () => {
  const home = tempDir("home");
  // The turn stays open until it is released, so the agent is at work throughout the first two
  // crashes.
  const engine = installEngine({ turns: [{ steps: [{ hold: "turn" }, { say: "Moored." }] }] }, { home });
  const app = await launchApp({ home, workspace: tempDir("harbour"), settings: engine.settings() });
  const browser = () => ofType(app.process.pid!, BROWSER)[0];
  /** Undefined when the host ended instead. */
  async function pageAfterCrash() {
    // Removed before the kill, so that the port read afterwards belongs to the new browser and not
    // to the dead one.
    rmSync(portFile(profileOf(app.dataDir)), { force: true });
    process.kill(browser()!, "SIGKILL");
    return Promise.race([attachToPage(profileOf(app.dataDir)), app.exited.then(() => undefined)]);
  }
  await app.page.evaluate(async () => {
    await oruDesktop.oru.start();
    await oruDesktop.commands.prompt("Bring her in");
  });
  await expect.poll(() => engine.received("prompt")).toHaveLength(1);

  const first = browser()!;
  process.kill(first, "SIGKILL");
  // Between two browsers there is none for a while, so both its presence and its being another one
  // are checked.
  await vi.waitUntil(() => browser() && browser() !== first, { timeout: 45_000, interval: 5 });
  // The second as it starts.
  const page = await pageAfterCrash();
  engine.release("turn");
  // The words were spoken after two crashes, so the engine and its turn outlived both browsers.
  await page!.getByText("Moored.").first().waitFor({ state: "attached" });
  // On a busy machine a minute may be over before the third.
  while (await pageAfterCrash());
  expect(await app.exited).toBe(1);
  expect(app.output()).toContain("keeps crashing");
  expect(readFileSync(join(app.dataDir, "app-log.jsonl"), "utf8")).toContain("The browser crashed (SIGKILL)");
  await expect.poll(() => processesNaming(app.dataDir)).toEqual([]);
});

test("a killed page comes back, and its lost edits hold no quit", async () => {
  const app = await launchApp({ workspace: tempDir("harbour") });
  await app.page.locator("[data-view=project]").waitFor();
  // Unsaved edits are reported to the host by the very page that is killed next. A quit must not
  // wait for them.
  await app.page.evaluate(() => oruDesktop.ui.setEditorDirty(true, "notes.md"));
  const pages = () => ofType(app.process.pid!, "--type=renderer");
  const killed = pages();
  for (const pid of killed) process.kill(pid, "SIGKILL");
  // Only a process id that was not among the killed ones counts as the page's return.
  await expect.poll(() => pages().some((pid) => !killed.includes(pid))).toBe(true);
  expect(await app.quit()).toBe(0);
  await expect.poll(() => processesNaming(app.dataDir)).toEqual([]);
});
