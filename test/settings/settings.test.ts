/*
 * Starts the host on a real settings.json in a fresh home folder and checks what loading and
 * saving do to the file, the reply and the system around it. A test that needs a file writes it
 * with `store` before the host starts, then compares what the bridge returns with what `stored`
 * reads back from disk. The two may differ on purpose: values that are not allowed are served as
 * defaults but stay in the file. The last group follows the dictation shortcut from the settings
 * to its registration with the shell.
 */
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  readlinkSync,
  statSync,
  symlinkSync,
  unlinkSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";
import { appLog } from "@main/log/app-log";
import { getSettingsPath } from "@main/settings/settings-path";
import { i18n } from "@shared/i18n/translate";
import { DEFAULT_SETTINGS } from "@shared/settings/default-settings";
import { startHost } from "@test/support/host";
import { freshHome, tempDir } from "@test/support/sandbox";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";

let home: string;
let dataDir: string;
/**
 * Writes past the checks of the host, so a test can put in values that a save would not let
 * through.
 */
const store = (settings: unknown) => writeFileSync(getSettingsPath(), JSON.stringify(settings));
const stored = () => JSON.parse(readFileSync(getSettingsPath(), "utf8"));
const withShortcuts = (change: object) => ({ shortcuts: { ...DEFAULT_SETTINGS.shortcuts, ...change } });

beforeEach(() => {
  ({ home, dataDir } = freshHome());
});

afterEach(async () => {
  vi.unstubAllEnvs();
  // The translator is shared by the tests, and a save can change its language, so it is set back
  // to English.
  await i18n.changeLanguage("en");
});

describe("loading", () => {
  test("without a file gives the defaults and a folder to work in, and writes nothing", async () => {
    const { bridge, workspaceManager } = await startHost();
    expect(await bridge.settings.getAll()).toEqual({ ...DEFAULT_SETTINGS, defaultCwd: home });
    const { id, path } = await workspaceManager.createWorkspace("a", tempDir());
    await workspaceManager.setActiveWorkspace(id);
    // The folder follows the active workspace. Before there was one it was the home folder.
    expect((await bridge.settings.getAll()).defaultCwd).toBe(path);
    expect(existsSync(getSettingsPath())).toBe(false);
  });

  test("serves values that are not allowed as their defaults, and leaves them in the file", async () => {
    const strange = {
      oruEngine: "x",
      permissionMode: "x",
      chatWidth: "Full",
      uiFontFamily: 3,
      defaultThinkingLevel: " ",
      language: "en-XA",
      shortcuts: [],
      voiceModel: "x",
      voicePrecision: "x",
      voiceDevice: "x",
    };
    store(strange);
    const { bridge } = await startHost();
    // An empty change still writes the file, so the next check shows that the strange values
    // survive a write and not just a read.
    expect(await bridge.settings.save({})).toEqual(DEFAULT_SETTINGS);
    expect(stored()).toMatchObject(strange);
  });

  test("serves a value of the wrong type as its default", async () => {
    const wrong = {
      oruExecutablePath: 5,
      theme: null,
      defaultModel: {},
      fontSize: "16",
      showThinking: 0,
      permissionRulesAckWorkspaces: "/a",
      collapsedSessionGroups: [1],
      council: { members: null, timeoutSeconds: "1" },
    };
    const { bridge } = await startHost();
    // Here the wrong values come in through a save. They don't make it fail; each is answered with
    // its default.
    expect(await bridge.settings.save(wrong as never)).toEqual(DEFAULT_SETTINGS);
  });

  test("keeps values that are allowed", async () => {
    vi.stubEnv("ORU_DESKTOP_PSEUDO_LANGUAGE", "1");
    const chosen = {
      oruEngine: "quon",
      language: "en-XA",
      voiceModel: "whisper-base",
      defaultThinkingLevel: " high",
    };
    store({ ...chosen, uiFontFamily: " Inter " });
    const { bridge } = await startHost();
    // The font's name loses its outer spaces, while the space in " high" is part of the value and
    // is kept.
    expect(await bridge.settings.getAll()).toMatchObject({ ...chosen, uiFontFamily: "Inter" });
    expect(await bridge.i18n.getEnvironment()).toEqual({
      systemLanguages: ["en-US"],
      pseudoLanguageEnabled: true,
    });
  });
});

describe("saving", () => {
  test("keeps unknown keys, and saves made together all arrive", async () => {
    store({ fromTheFuture: 1 });
    const { bridge } = await startHost();
    // Neither save waits for the other. If both read the file before either wrote it, the later
    // write would undo the earlier one.
    await Promise.all([bridge.settings.save({ sidebarWidth: 400 }), bridge.settings.save({ theme: "nord" })]);
    expect(stored()).toEqual({ ...DEFAULT_SETTINGS, fromTheFuture: 1, sidebarWidth: 400, theme: "nord" });
  });

  test("sets a broken file aside", async () => {
    // The comma before the brace makes this invalid JSON.
    writeFileSync(getSettingsPath(), '{"theme": "nord",}');
    const { bridge } = await startHost();
    await bridge.settings.save({ fontSize: 18 });
    const copies = readdirSync(dataDir).filter((name) => name.startsWith("settings.json."));
    // The copy must hold the broken text unchanged, so that the user can still rescue settings
    // from it.
    expect(copies.map((name) => readFileSync(join(dataDir, name), "utf8"))).toEqual(['{"theme": "nord",}']);
    expect(stored()).toEqual({ ...DEFAULT_SETTINGS, fontSize: 18 });
  });

  test("keeps a file that lies elsewhere, with the user's dotfiles", async () => {
    const kept = join(tempDir("dotfiles"), "oru.json");
    // The target does not exist yet. The first save has to create it through the link and the
    // second to replace it, both without turning the link into a plain file.
    symlinkSync(kept, getSettingsPath());
    const { bridge } = await startHost();
    for (const fontSize of [17, 18]) await bridge.settings.save({ fontSize });
    expect(readlinkSync(getSettingsPath())).toBe(kept);
    expect(JSON.parse(readFileSync(kept, "utf8"))).toMatchObject({ fontSize: 18 });

    unlinkSync(getSettingsPath());
    // A device can't keep settings. The save must put a readable file at the settings path and
    // leave the device itself alone.
    symlinkSync("/dev/null", getSettingsPath());
    await bridge.settings.save({ fontSize: 19 });
    expect(stored()).toMatchObject({ fontSize: 19 });
    expect(statSync("/dev/null").isCharacterDevice()).toBe(true);
  });

  test.each([
    [[], "settings must be an object"],
    [{ shortcuts: null }, "Invalid keyboard shortcuts"],
    [{ shortcuts: { modelSelector: null } }, "Invalid keyboard shortcut: sidebar (invalid)"],
    [withShortcuts({ diff: "Mod+S" }), "Invalid keyboard shortcut: diff (reserved)"],
    [withShortcuts({ diff: "Mod+B" }), "Invalid keyboard shortcut: diff (duplicate)"],
  ])("refusal %# writes nothing", async (change, message) => {
    const { invoke } = await startHost();
    await expect(invoke("settings:save", [change])).rejects.toEqual(new Error(message));
    expect(existsSync(getSettingsPath())).toBe(false);
  });

  test("fails, and is logged, when the file can't be written", async () => {
    // A folder in the file's place makes the write fail whatever rights the user has.
    mkdirSync(getSettingsPath());
    const { bridge } = await startHost();
    await expect(bridge.settings.save({ fontSize: 18 })).rejects.toThrow();
    expect(appLog.getRecent().at(-1)).toMatchObject({
      scope: "settings",
      message: "Failed to save settings.json",
    });
  });

  test.runIf(process.platform === "linux")("applies the rest when launch at login fails", async () => {
    const { bridge } = await startHost();
    await bridge.settings.getAll();
    // With a plain file named .config, nothing can be created below it, so launch at login fails
    // with ENOTDIR. The language must be applied all the same.
    writeFileSync(join(home, ".config"), "not a folder");
    await expect(bridge.settings.save({ runOnStartup: true, language: "zh-CN" })).rejects.toThrow("ENOTDIR");
    expect(i18n.language).toBe("zh-CN");
  });
});

describe("the system-wide dictation key", () => {
  test("is bound at start, once, and released when it is switched off", async () => {
    const bound = withShortcuts({ globalDictation: "Mod+Alt+D" });
    store(bound);
    const { bridge, shell } = await startHost();
    const { register, unregister } = shell.shortcuts;
    await expect.poll(() => register.mock.lastCall?.[0]).toBe("CommandOrControl+Alt+D");
    // The listener has to be there before the key is pressed, or the event would be missed.
    const pressed = new Promise<void>((resolve) => bridge.voice.onShortcut(resolve));
    register.mock.lastCall?.[1]();
    await pressed;

    // Saving the same key again must not register it a second time. The next save, with the
    // default map, releases it.
    await bridge.settings.save(bound);
    await bridge.settings.save(withShortcuts({}));
    expect(register).toHaveBeenCalledOnce();
    expect(unregister.mock.calls).toEqual([["CommandOrControl+Alt+D"]]);
  });

  test("that another program holds is logged, and tried again by the next save", async () => {
    const { bridge, shell } = await startHost();
    // False means that the key was refused. It therefore doesn't count as bound, and saving the
    // same map again must make a second attempt.
    shell.shortcuts.register.mockResolvedValueOnce(false);
    const bound = withShortcuts({ globalDictation: "Ctrl+F9" });
    await bridge.settings.save(bound);
    expect(appLog.getRecent().at(-1)?.message).toContain(
      "dictation shortcut Control+F9; another app may use it",
    );
    await bridge.settings.save(bound);
    expect(shell.shortcuts.register).toHaveBeenCalledTimes(2);
  });
});
