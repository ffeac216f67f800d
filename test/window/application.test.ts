import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { type App, launchApp, spawnHost } from "@test/support/app";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

/** A dialog program that cancels, and the environment in which the host finds it. */
function standInDialogs() {
  const folder = tempDir("bin");
  return {
    zenity: standInProgram(folder, "zenity", { exitCode: 1 }),
    env: { PATH: `${folder}:${process.env.PATH}` },
  };
}

const activeWorkspace = ({ page }: App) => page.evaluate(() => window.oruDesktop.workspace.getActive());

test("starts on the launcher's folder, turns a second launch away, and comes back as it was", async () => {
  const app = await launchApp({ workspace: tempDir("harbour") });
  expect(await app.page.title()).toBe("Morlex Oru");
  await app.page.evaluate(() => window.oruDesktop.settings.save({ fontSize: 18 }));

  // Sharing the data folder is what makes this a second launch. It exits with 0, and its own
  // folder must not replace the first one's.
  const second = await spawnHost({ dataDir: app.dataDir, workspace: tempDir("ignored") });
  expect(await second.exited).toBe(0);
  expect(await activeWorkspace(app)).toMatchObject({ name: "harbour" });

  const again = await app.restart();
  expect(await app.exited).toBe(0);
  expect(await activeWorkspace(again)).toMatchObject({ name: "harbour" });
  expect(await again.page.evaluate(() => window.oruDesktop.settings.getAll())).toMatchObject({
    fontSize: 18,
  });
  expect(readFileSync(join(app.dataDir, "product-identity.json"), "utf8")).toContain('"Morlex Oru"');
});

test("a quit asks about unsaved edits, and ends the process only after a discard", async () => {
  const { zenity, env } = standInDialogs();
  const app = await launchApp({ env, display: true });
  // Awaiting a request sent after the mark keeps the signal below from overtaking it.
  await app.page.evaluate(() => {
    window.oruDesktop.ui.setEditorDirty(true, "notes.md");
    return window.oruDesktop.system.getVersion();
  });

  app.process.kill("SIGTERM");
  await expect.poll(() => zenity.calls().join()).toContain("Discard unsaved changes to notes.md?");
  // An answer after the cancelled question shows that the process is still running.
  expect(await app.page.evaluate(() => window.oruDesktop.system.getVersion())).toBeTruthy();

  // Exit code 0 now stands for a discard. The poll repeats the signal until kill returns false,
  // which means that the process is gone.
  zenity.answerWith({ exitCode: 0 });
  // Until the first question has ended, another signal only joins it.
  await expect.poll(() => app.process.kill("SIGTERM"), { interval: 250 }).toBe(false);
  expect(await app.exited).toBe(0);
});

test("a signal quits when there is no display to ask about unsaved edits on", async () => {
  // Started without the display option, so the question can't be shown; the quit goes through and
  // leaves a line in the log.
  const app = await launchApp();
  await app.page.evaluate(() => {
    window.oruDesktop.ui.setEditorDirty(true, "notes.md");
    return window.oruDesktop.system.getVersion();
  });
  expect(await app.quit()).toBe(0);
  expect(readFileSync(join(app.dataDir, "app-log.jsonl"), "utf8")).toContain("Could not ask");
});

test("a start that fails tells the user and ends", async () => {
  const { zenity, env } = standInDialogs();
  const dataDir = tempDir("data");
  // Valid JSON that holds no identity, so the start fails on its content rather than on parsing.
  writeFileSync(join(dataDir, "product-identity.json"), "{}");
  const host = await spawnHost({ dataDir, env, display: true });
  expect(await host.exited).toBe(1);
  expect(zenity.calls().join()).toContain("Invalid saved product identity");
});
