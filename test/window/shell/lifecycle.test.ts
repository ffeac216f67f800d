/*
 * Runs real host processes and checks both ends of their life: quitting in stages, having a data
 * folder to themselves, recovering from killed processes and explaining a start that fails.
 * Process ids, exit codes and output show this from outside, while app.events reads back what was
 * noted inside the host.
 */
import { existsSync, statSync } from "node:fs";
import { join } from "node:path";
import { spawnHost } from "@test/support/app";
import { commandLineOf, descendantsOf, isRunning } from "@test/support/processes";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import Database from "better-sqlite3";
import { describe, expect, it, onTestFinished } from "vitest";
import { bareOutDir, launchBareApp } from "./bare-app";

describe("starting and ending", () => {
  it("quits in stages, each of which can be held", async () => {
    const app = await launchBareApp();
    await app.inHost(({ shell, window, events, note }) => {
      // The check comes before the note: on its first run a stage isn't in the list yet and is
      // held, on later runs it is and passes.
      const holdOnce = (stage: string) => (step: { preventDefault(): void }) => {
        if (!events.includes(stage)) step.preventDefault();
        note(stage);
      };
      shell.app.onBeforeQuit(holdOnce("before"));
      window.onCloseRequested(holdOnce("close"));
      shell.app.onWillQuit(holdOnce("will"));
    });
    // SIGINT is held at the first "before". SIGHUP passes "before" and is held at "close", which
    // makes 3 entries. SIGTERM passes both, the window goes, and "will" is held as the seventh.
    const stages = ["before", "before", "close", "before", "close", "reset", "will"];
    for (const [signal, reached] of [
      ["SIGINT", 1],
      ["SIGHUP", 3],
      ["SIGTERM", 7],
    ] as const) {
      app.process.kill(signal);
      await expect.poll(app.events).toEqual(stages.slice(0, reached));
    }
    // All three stages are noted by now, so nothing holds this quit.
    expect(await app.quit()).toBe(0);
  });

  it("keeps local storage across a restart", async () => {
    const app = await launchBareApp();
    await app.page.evaluate(() => localStorage.setItem("kept", "yes"));
    const { page } = await app.restart();
    expect(await page.evaluate(() => localStorage.getItem("kept"))).toBe("yes");
  });

  it("lets one process have a data folder, and tells it of the others", async () => {
    const app = await launchBareApp();
    const second = await spawnHost({ dataDir: app.dataDir, outDir: bareOutDir });
    expect(await second.exited).toBe(7);
    await expect.poll(app.events).toEqual(["second instance"]);
  });

  it("keeps its lock from other users, and says so when a stranger holds it", async () => {
    const dataDir = tempDir("data");
    const file = join(dataDir, "instance.lock");
    // BEGIN alone takes no lock in SQLite. The SELECT takes a shared one, which stays until the
    // transaction ends, here with the closing of the connection.
    const stranger = new Database(file).exec("BEGIN; SELECT * FROM sqlite_master");
    onTestFinished(() => void stranger.close());
    const host = await spawnHost({ dataDir });
    expect(await host.exited).toBe(1);
    expect(host.output()).toContain(`Another program holds ${file}`);
    // The mask leaves the bits of the group and of others: 0o600 gives 0, 0o644 would give 0o044.
    expect(statSync(file).mode & 0o077).toBe(0);
  });

  it("leaves nothing running when the host is killed, and starts again", async () => {
    const app = await launchBareApp();
    // Collected before the kill, because orphaned children no longer lead back to the host's pid.
    // The host can't catch SIGKILL either, so it has no chance to end them itself.
    const all = [app.process.pid!, ...descendantsOf(app.process.pid!)];
    app.process.kill("SIGKILL");
    await expect.poll(() => all.filter(isRunning)).toEqual([]);
    await app.restart();
  });

  it("reloads a page whose process is gone", async () => {
    const app = await launchBareApp();
    const renderers = descendantsOf(app.process.pid!).filter((pid) =>
      commandLineOf(pid).includes("--type=renderer"),
    );
    await app.inHost(({ shell, note }) => shell.ipc.on("ui:editor-dirty-set", () => note("alive")));
    // An init script runs at the next load and not in the page already open, so "alive" can only
    // come from the page that was loaded after the kill.
    await app.page.addInitScript(() => oruDesktop.ui.setEditorDirty(false, null));
    for (const pid of renderers) process.kill(pid, "SIGKILL");
    await expect.poll(app.events).toEqual(["reset", "alive"]);
  });

  it("without a display says so in one line and keeps a picture", async () => {
    const app = await launchBareApp();
    const picture = join(app.dataDir, "window.png");
    await expect.poll(() => existsSync(picture)).toBe(true);
    // A list of exactly one line: any further warning on the output fails the test.
    expect(app.output().trim().split("\n")).toEqual([expect.stringContaining(picture)]);
    expect(await app.inHost(({ shell }) => shell.app.getVersions().browser)).toMatch(/^\d+\./);
  });

  // Only "browser" is created in the folder. One row is thus a program that starts and fails,
  // whose own words must be passed on, the other a path with nothing behind it.
  it.each([
    ["browser", "No usable sandbox!"],
    ["missing", "missing, where there is no browser."],
  ])("tells why the program %s shows no window", async (name, reason) => {
    const folder = tempDir();
    standInProgram(folder, "browser", { stderr: "No usable sandbox!", exitCode: 1 });
    const host = await spawnHost({ outDir: bareOutDir, env: { ORU_DESKTOP_BROWSER: join(folder, name) } });
    expect(await host.exited).toBe(1);
    // Polled even after the exit, since the last output in a pipe can arrive later than the exit
    // event.
    await expect.poll(host.output).toContain(reason);
  });
});
