/*
 * Runs the host's start-up on a fake shell against a fresh home folder on the real disk. It covers
 * the choice of the data folder and its identity, the import of legacy files, starts that fail, a
 * second launch and the launcher's workspace. Cases that end with a window go through `runApp`;
 * those that must end without one call `startApp` directly, because `runApp` throws when no window
 * was opened. The results are read from the files on disk, the bridge and the calls recorded by
 * the shell.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { startApp } from "@main/app/start-app";
import { handleUncaughtException } from "@main/app/uncaught-exception";
import { appLog } from "@main/log/app-log";
import { createFakeShell } from "@test/support/fake-shell";
import { freshHome, tempDir } from "@test/support/sandbox";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { runApp } from "./running-app";

let home: string;
let dataDir: string;

/**
 * Creates the parent folders as well, so a case can name a file in a profile that does not exist
 * yet.
 */
function put(path: string, content: unknown): void {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, JSON.stringify(content));
}

// Each test gets a home and a data folder of its own, because start-up writes to both. The console
// is silenced since several cases provoke warnings; its spies also record them.
beforeEach(() => {
  ({ home, dataDir } = freshHome());
  vi.spyOn(console, "error").mockImplementation(() => {});
  vi.spyOn(console, "warn").mockImplementation(() => {});
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
});

describe("the data folder", () => {
  const config = (...segments: string[]) => join(home, ".config", ...segments);
  // Without this variable start-up has to choose the folder itself, below the home folder. The
  // tests outside this group use `dataDir` as the profile instead.
  beforeEach(() => void delete process.env.ORU_DESKTOP_USER_DATA_DIR);

  test("a fresh machine gets a new folder and a private identity", async () => {
    const { bridge } = await runApp();
    const identityFile = config("morlex-oru", "product-identity.json");
    expect(readFileSync(identityFile, "utf8")).toBe(
      '{"version":1,"product":"morlex-oru","secureStorageName":"Morlex Oru"}\n',
    );
    // The mask drops the file type bits from the mode and leaves the permissions; 0o600 lets only
    // the owner read and write.
    expect(statSync(identityFile).mode & 0o777).toBe(0o600);
    expect(await bridge.system.getPath("userData")).toBe(config("morlex-oru"));
    // Start-up writes the folder it chose back to the environment.
    expect(process.env.ORU_DESKTOP_USER_DATA_DIR).toBe(config("morlex-oru"));
  });

  // An old folder is kept in use only if it has a settings file; one with nothing but launcher
  // credentials is passed over. When both folders have settings the new one is used, but secure
  // storage keeps the old name.
  test.each([
    [["oru-desktop/settings.json"], "oru-desktop", "Oru Desktop"],
    [["oru-desktop/settings.json", "morlex-oru/settings.json"], "morlex-oru", "Oru Desktop"],
    [["oru-desktop/launcher-credentials.json"], "morlex-oru", "Morlex Oru"],
  ])("with %j it is %s, and secure storage is keyed by %s", async (files, folder, name) => {
    for (const file of files) put(config(file), {});
    const { shell } = await runApp();
    expect(statSync(config(folder)).mode & 0o777).toBe(0o700);
    expect(shell.app.getPath("userData")).toBe(config(folder));
    // The name is set twice, and the order matters: first the one that secure storage is keyed by,
    // then the application's own. In the last row both are the same.
    expect(shell.app.setName.mock.calls).toEqual([[name], ["Morlex Oru"]]);
  });

  // Two legacy folders offer settings, with font sizes 11 and 22, and the first one searched gives
  // 11. The notes already in the new folder are kept, quotes included since they are stored as
  // JSON. The source is still there afterwards, so the files are copied and not moved.
  test("legacy files are copied from the first folder that has them, and never over a present one", async () => {
    put(join(home, ".oru-desktop-gui", "settings.json"), { fontSize: 11 });
    put(config("ORU Desktop", "settings.json"), { fontSize: 22 });
    put(config("oru-desktop-gui", "notes.json"), "old");
    put(config("morlex-oru", "notes.json"), "new");
    const { bridge } = await runApp();
    expect((await bridge.settings.getAll()).fontSize).toBe(11);
    expect(readFileSync(config("morlex-oru", "notes.json"), "utf8")).toBe('"new"');
    expect(existsSync(join(home, ".oru-desktop-gui", "settings.json"))).toBe(true);
  });

  test("a folder chosen from outside gets an identity but no legacy files", async () => {
    // With the variable set before the start, the legacy settings in the home folder are not
    // imported, although they would be for a folder that start-up chose.
    process.env.ORU_DESKTOP_USER_DATA_DIR = dataDir;
    put(join(home, ".oru-desktop-gui", "settings.json"), { fontSize: 11 });
    await runApp();
    expect(readdirSync(dataDir)).toContain("product-identity.json");
    expect(readdirSync(dataDir)).not.toContain("settings.json");
  });
});

describe("a start that fails says why and ends the process", () => {
  test("a damaged identity is left as it is, before any lock is taken", async () => {
    // The JSON is valid but has another version, so it is refused for its content.
    put(join(dataDir, "product-identity.json"), { version: 2 });
    const shell = createFakeShell();
    await startApp(shell);
    expect(shell.dialogs.showError).toHaveBeenCalledWith(
      "Morlex Oru",
      "Invalid saved product identity; preserve the profile and restore its identity file",
    );
    expect(shell.app.requestInstanceLock).not.toHaveBeenCalled();
    expect(shell.app.exit).toHaveBeenCalledWith(1);
    // Nothing else may appear in the profile of a start that failed this early.
    expect(readdirSync(dataDir)).toEqual(["product-identity.json"]);
  });

  test("also when the window can't be opened and no dialog can be shown", async () => {
    const { shell } = await runApp();
    // With the dialog failing too, the message falls back to a notification, and the process must
    // still end with code 1. The exit comes only after the rejection was handled, hence the
    // waiting.
    shell.dialogs.showError.mockRejectedValue(new Error("no display"));
    shell.events.failure.emit(new Error("no browser"));
    await vi.waitFor(() => expect(shell.app.exit).toHaveBeenCalledWith(1));
    expect(shell.notifications.show).toHaveBeenCalledWith({ title: "Morlex Oru", body: "no browser" });
  });
});

describe("a second launch", () => {
  test("says that the application is open, and quits without touching the profile", async () => {
    const say = vi.spyOn(console, "log").mockImplementation(() => {});
    const shell = createFakeShell();
    // A refused lock means that another instance has the profile. This launch ends with code 0,
    // since nothing went wrong, and the empty data folder shows that it wrote no file.
    shell.app.requestInstanceLock.mockResolvedValue(false);
    await startApp(shell);
    expect(say).toHaveBeenCalledWith(expect.stringContaining("already open"));
    expect(shell.app.exit).toHaveBeenCalledWith(0);
    expect(shell.app.start).not.toHaveBeenCalled();
    expect(readdirSync(dataDir)).toEqual([]);
  });

  test("brings the one window forward, even when it comes before there is one", async () => {
    const shell = createFakeShell();
    // Reports the second launch from inside `start`, before any window exists. It must neither
    // fail nor lead to an additional window.
    shell.app.start.mockImplementation(async () => shell.events.secondInstance.emit());
    const { window } = await runApp(shell);
    window.hide();
    shell.events.secondInstance.emit();
    expect(window.isVisible()).toBe(true);
    expect(shell.createdWindows).toHaveLength(1);
  });
});

describe("the launcher's folder", () => {
  test("becomes the active workspace, and is registered once", async () => {
    // The third start names the first folder again with a slash at its end. That must match the
    // entry already there and make it active again, instead of adding a third one.
    const [first, second] = [tempDir("first"), tempDir("second")];
    for (const folder of [first, second, `${first}/`]) {
      vi.stubEnv("ORU_DESKTOP_WORKSPACE", folder);
      await runApp();
    }
    // The variable still names the first folder, so this fourth start meets it once more, and the
    // list still has two entries.
    const { bridge } = await runApp();
    expect(await bridge.workspace.getActive()).toMatchObject({ name: "first", path: first });
    expect(await bridge.workspace.list()).toHaveLength(2);
  });

  // "README.md" does exist, but as a file. Only a folder can become a workspace, so it gets the
  // same warning as a path that is missing.
  test.each(["missing", "README.md"])("%s is ignored with a warning", async (name) => {
    writeFileSync(join(home, "README.md"), "");
    vi.stubEnv("ORU_DESKTOP_WORKSPACE", join(home, name));
    const { bridge } = await runApp();
    expect(await bridge.workspace.list()).toEqual([]);
    expect(console.warn).toHaveBeenCalledWith(
      `[Morlex Oru] ORU_DESKTOP_WORKSPACE=${join(home, name)} does not exist; ignoring`,
    );
  });
});

// An unknown value such as "nonsense" does not turn the switches off; "cpu" does. The switches are
// expected in exactly this order, and only on Linux.
test.runIf(process.platform === "linux").each([
  ["cpu", []],
  ["nonsense", [["enable-unsafe-webgpu"], ["enable-features", "Vulkan"]]],
])("the speech device %s decides the GPU switches", async (voiceDevice, switches) => {
  put(join(dataDir, "settings.json"), { voiceDevice });
  const { shell } = await runApp();
  expect(shell.app.appendSwitch.mock.calls).toEqual(switches);
});

test("a quit during start-up opens no window", async () => {
  const shell = createFakeShell();
  // The quit arrives while the shell is still starting. Start-up has to notice it after this step
  // and end with code 0 instead of going on to the window.
  shell.app.start.mockImplementation(async () => shell.app.quit());
  await startApp(shell);
  await vi.waitFor(() => expect(shell.app.exit).toHaveBeenCalledWith(0));
  expect(shell.createdWindows).toEqual([]);
});

// A broken pipe is recognised by either sign: the first error has it only in its message, the
// second only in its code. Only the third error reaches the log.
test("an uncaught exception is logged, a broken pipe is not", () => {
  const logged = vi.spyOn(appLog, "error").mockImplementation(() => {});
  const failure = new Error("boom");
  handleUncaughtException(new Error("write EPIPE"));
  handleUncaughtException(Object.assign(new Error("write failed"), { code: "EPIPE" }));
  handleUncaughtException(failure);
  expect(logged.mock.calls).toEqual([["app", "Uncaught exception", failure]]);
});
