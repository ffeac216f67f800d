/*
 * Compares the application's start with that of a bare browser window and of a host with nothing
 * of the application in it. Each kind of start is prepared once and gives a function that is
 * called every round: it notes the time, starts the process, leaves the page alone while it loads,
 * and then reads the marks the page has kept. The mark for a usable home screen comes from a probe
 * added to the built script for the length of a test. A last test weighs the script of the first
 * load instead of timing it.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import { fileURLToPath, pathToFileURL } from "node:url";
import { WorkspaceContentService } from "@main/content/store/workspace-content-service";
import { browserArguments } from "@main/shell/browser/switches";
import { APP_ORIGIN } from "@main/shell/renderer-origin";
import { debuggableBrowser, launchApp, profileOf, spawnHost } from "@test/support/app";
import { attachToPage, portFile } from "@test/support/attach";
import { canShowWindows, type Display, startDisplay } from "@test/support/display";
import { installEngine } from "@test/support/engine";
import { FIRST_LOAD_BUDGET_BYTES, measureFirstLoad } from "@test/support/first-load";
import { tempDir } from "@test/support/sandbox";
import { expect, inject, it, onTestFinished, vi } from "vitest";
import { median } from "./timing";

/**
 * The timed tests run one round more than this and drop the first.
 */
const ROUNDS = 9;
/** Playwright slows a page that is loading, so it comes only afterwards, to read what the page noted. */
const UNDISTURBED_MS = 2500;

const builtFile = (path: string) => join(inject("outDir"), "renderer", path);

/** Notes the end of the first frame that has the workspace's home and what leads on from it. */
const PROBE = `new MutationObserver((_, observer) => {
  const home = document.querySelector("[data-view=project]");
  if (!home?.querySelector("h1") || !home.textContent.includes("harbour")) return;
  observer.disconnect();
  requestAnimationFrame(() => setTimeout(() => performance.mark("home")));
}).observe(document, { childList: true, subtree: true });`;

/**
 * Has to run before the first start of the application, since the page gets the probe as part of
 * its entry script. The script's name holds a changing part, so it is looked up in the built
 * index.html.
 */
function addProbe() {
  const [entry] = /assets\/index-.*?\.js/.exec(readFileSync(builtFile("index.html"), "utf8"))!;
  const path = builtFile(entry);
  const original = readFileSync(path, "utf8");
  writeFileSync(path, original + PROBE);
  // Without this the next test would add a second probe to the first.
  onTestFinished(() => writeFileSync(path, original));
}

/** Milliseconds from now until each of the marks, for a browser that is started now. */
async function timesUntil(profileDir: string, marks: string[]): Promise<number[]> {
  // Everything up to the delay runs as soon as the function is called, so a caller that starts its
  // process right after the call has the whole start counted.
  const startedAt = Date.now();
  // The file of an earlier round would name the port of a browser that has ended. In the first
  // round there is none, which force allows.
  rmSync(portFile(profileDir), { force: true });
  await delay(UNDISTURBED_MS);
  const page = await attachToPage(profileDir);
  // A mark that never comes makes this wait fail by its timeout, so the times below are there for
  // every name.
  await page.waitForFunction((names) => names.every((name) => performance.getEntriesByName(name)[0]), marks);
  // Marks count from the page's own origin. Adding timeOrigin makes them times of day, which can
  // be set against this process's clock: an origin 400 ms after the start and a mark at 250 give
  // 650 ms.
  const times = await page.evaluate(
    (names) => names.map((name) => performance.timeOrigin + performance.getEntriesByName(name)[0]!.startTime),
    marks,
  );
  return times.map((time) => time - startedAt);
}

/** Each call runs the command, which opens a window with an empty page, and tells when that was painted. */
function emptyWindow(display: Display, profileDir: string, program: string, args: string[]) {
  const env = { ...process.env, DISPLAY: display.name, DBUS_SESSION_BUS_ADDRESS: "disabled:" };
  return async () => {
    // Called before the spawn, and awaited only after it, so that the clock starts first.
    const measuring = timesUntil(profileDir, ["first-paint"]);
    const child = spawn(program, args, { env, stdio: "ignore", detached: true });
    // The process is stopped even if the measurement fails.
    const [painted] = await measuring.finally(() => child.kill());
    // The next round uses the same profile, so this browser must have let go of it.
    await once(child, "exit");
    return painted!;
  };
}

function bareWindow(display: Display) {
  // Made once for all rounds, so that only the first start has to fill a new profile.
  const [profileDir, page] = [tempDir("profile"), join(tempDir(), "empty.html")];
  // Without any content a browser reports no paint.
  writeFileSync(page, "<!doctype html>.");
  // The window has the same size as the empty host's, so that both paint an equal area.
  const switches = [
    `--user-data-dir=${profileDir}`,
    `--app=${pathToFileURL(page)}`,
    "--window-size=1280,820",
  ];
  switches.push("--no-first-run", "--password-store=basic", "--test-type", "--proxy-server=127.0.0.1:1");
  // Chromium refuses to run as root with its sandbox on. Windows has no getuid, hence the optional
  // call.
  if (process.getuid?.() === 0) switches.push("--no-sandbox");
  return emptyWindow(display, profileDir, debuggableBrowser(), switches);
}

/** The platform's floor: Node, the browser with the application's switches, and nothing else of ours. */
function emptyHost(display: Display) {
  const profileDir = tempDir("profile");
  const script = fileURLToPath(new URL("empty-host.mjs", import.meta.url));
  // The switches depend on whether there is a display.
  vi.stubEnv("DISPLAY", display.name);
  const switches = browserArguments({
    profileDir,
    url: `${APP_ORIGIN}/`,
    proxyPort: 0,
    switches: [["window-size", "1280,820"]],
  });
  // Only the call above needs the variable here; the started process gets its display from the
  // environment that emptyWindow builds.
  vi.unstubAllEnvs();
  return emptyWindow(display, profileDir, process.execPath, [script, debuggableBrowser(), ...switches]);
}

const EVERYDAY = { stores: 5, pages: 20 };

/** What an everyday user has: further workspaces, with pages in them or not. */
function addWorkspaces(dataDir: string, withPages: boolean) {
  // Both variants list the same five workspaces and differ only in whether their stores are
  // filled, so the ratio between them shows what the stores cost.
  const workspaces = Array.from({ length: EVERYDAY.stores }, (_, index) => {
    const [id, path] = [`w${index}`, tempDir("project")];
    if (withPages) fillStore(id, path);
    return { id, name: id, path, createdAt: 1, lastActiveAt: 1, color: "#888888" };
  });
  writeFileSync(join(dataDir, "workspaces.json"), JSON.stringify({ workspaces, activeWorkspaceId: null }));
}

function fillStore(id: string, path: string) {
  const store = new WorkspaceContentService(id, path);
  store.command({ type: "initialize", starter: "blank" });
  // Adds 19 pages, each with a body of 4,400 characters.
  for (let page = 1; page < EVERYDAY.pages; page++) {
    const body = "A day on the islands. ".repeat(200);
    store.command({
      type: "create-page",
      id: `p${page}`,
      parentId: null,
      title: "Day",
      body,
      document: null,
    });
  }
  // The store is closed here, before the application is started on the same workspace.
  store.close();
}

function application(display: Display, prepare: (dataDir: string) => void = () => {}) {
  // The probe looks for "harbour" in the text of the home screen, so the workspace's folder has to
  // keep that name.
  const options = { display, home: tempDir("home"), dataDir: tempDir("data"), workspace: tempDir("harbour") };
  // Runs once, before the first start; all later rounds find the same data.
  prepare(options.dataDir);
  installEngine({}, { home: options.home });
  return async () => {
    const measuring = timesUntil(profileOf(options.dataDir), ["first-paint", "home"]);
    const host = await spawnHost(options);
    // Quits the host whether or not the marks came, so that no round leaves one running.
    const [painted, usable] = await measuring.finally(host.quit);
    return { painted: painted!, usable: usable! };
  };
}

it.runIf(canShowWindows)("starts nearly as fast as a bare window", async () => {
  const display = await startDisplay();
  onTestFinished(display.stop);
  addProbe();
  // The bare window is the unit for the other two.
  const [startBare, startEmpty, startApp] = [bareWindow(display), emptyHost(display), application(display)];
  const rounds = [];
  // The three take turns, so a spell in which the machine is slow falls on all of them rather than
  // on one.
  for (let round = 0; round <= ROUNDS; round++)
    rounds.push({ bare: await startBare(), floor: await startEmpty(), ...(await startApp()) });

  // The first round made the profiles.
  const later = rounds.slice(1);
  const bare = median(later.map((round) => round.bare));
  // Divided within each round before the median is taken: 480 ms beside a bare 400 in the same
  // round counts as 1.2, however fast the other rounds were.
  const floor = median(later.map((round) => round.floor / round.bare));
  const painted = median(later.map((round) => round.painted / round.bare));
  const usable = median(later.map((round) => round.usable / round.bare));
  console.info(
    `bare window ${bare.toFixed(0)} ms; an empty host's window ${floor.toFixed(2)} times that,`,
    `painted page ${painted.toFixed(2)} times, usable home screen ${usable.toFixed(2)} times`,
  );
  // A soft failure lets the second limit be checked and reported too.
  expect.soft(painted).toBeLessThan(1.3);
  expect.soft(usable).toBeLessThan(1.5);
});

it.runIf(canShowWindows)("starts about as fast with five everyday stores", async () => {
  const display = await startDisplay();
  onTestFinished(display.stop);
  addProbe();
  const [empty, filled] = [false, true].map((withPages) =>
    application(display, (dataDir) => addWorkspaces(dataDir, withPages)),
  );
  const ratios = [];
  for (let round = 0; round <= ROUNDS; round++) {
    const without = await empty!();
    // The start without pages comes first in each round, and its time is the divisor.
    ratios.push((await filled!()).usable / without.usable);
  }
  const ratio = median(ratios.slice(1));
  console.info(`five stores of 20 pages: usable after ${ratio.toFixed(2)} times as long as without`);
  expect(ratio).toBeLessThan(1.1);
});

it("loads little script for the home screen", async () => {
  const { page } = await launchApp({ workspace: tempDir("harbour") });
  const { bytes, files } = await measureFirstLoad(page);
  console.info(`first load: ${(bytes / 1000).toFixed(0)} KB of compressed script in ${files.length} files`);
  expect(bytes).toBeLessThan(FIRST_LOAD_BUDGET_BYTES);
});
