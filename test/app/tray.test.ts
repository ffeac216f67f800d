/*
 * Checks when the tray counts as available, and what happens to the window when it comes, goes or
 * is switched off. The desktop's answers come from a fake `dbus-send` script that is really run,
 * found through a changed `PATH`. Some tests drive a `TrayManager` alone; the others run the whole
 * application with closing to the tray switched on. The delay before the warning is skipped with a
 * faked `setTimeout`.
 */
import { writeFileSync } from "node:fs";
import { delimiter, join } from "node:path";
import { TrayManager } from "@main/app/tray/tray-manager";
import { NO_WINDOW } from "@main/ipc/window-controls";
import { createFakeShell, type FakeShell } from "@test/support/fake-shell";
import { freshHome, tempDir } from "@test/support/sandbox";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { runApp } from "./running-app";

const YES = "echo '   boolean true'";

/** Puts a `dbus-send` on the path that answers the two questions with these shell commands. */
function desktopAnswers(hasWatcher: string, hasHost: string): void {
  // The script looks for `NameHasOwner` in its arguments to tell the first question from the
  // second; any other call gets the second answer. Its folder goes to the front of `PATH`, so it
  // is found before a real `dbus-send`, and a later call of this function replaces the answers of
  // an earlier one.
  const dir = tempDir();
  const script = `#!/bin/sh\ncase "$*" in *NameHasOwner*) ${hasWatcher};; *) ${hasHost};; esac\n`;
  writeFileSync(join(dir, "dbus-send"), script, { mode: 0o755 });
  vi.stubEnv("PATH", dir + delimiter + process.env.PATH);
}

/** Not before a panel had the time to come up. */
const warningDue = () => vi.advanceTimersByTimeAsync(5000);

const notified = (shell: FakeShell) => shell.notifications.show.mock.calls.map(([{ title }]) => title);

/**
 * Starts the application with closing to the tray switched on and returns it together with the
 * icon. The spy is on the prototype and set before the start, so it catches the manager that the
 * application creates. The promises it recorded are awaited because the setting may be saved
 * before the tray is up. `create` recorded a promise as well, hence the `await` for the icon.
 */
async function runWithTray() {
  desktopAnswers(YES, YES);
  const applied = vi.spyOn(TrayManager.prototype, "setTrayEnabled");
  const app = await runApp();
  await app.bridge.settings.save({ minimizeToTrayOnClose: true });
  await Promise.all(applied.mock.results.map(({ value }) => value));
  return { ...app, icon: await app.shell.trays.create.mock.results[0]?.value };
}

beforeEach(() => {
  freshHome();
  vi.spyOn(console, "warn").mockImplementation(() => {});
  vi.spyOn(console, "error").mockImplementation(() => {});
  // Only `setTimeout` is faked, so a test can jump over the delay before the warning while the
  // clock and the other timers run on.
  vi.useFakeTimers({ toFake: ["setTimeout"] });
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
});

describe.runIf(process.platform === "linux")("the tray", () => {
  // A host question that fails still counts as available as long as there is a watcher; only a
  // clear "false" or a missing watcher makes the tray unavailable.
  test.each([
    ["a registered host", YES, "echo 'variant boolean true'", true],
    ["a watcher that doesn't tell", YES, "exit 1", true],
    ["a watcher without a host", YES, "echo 'variant boolean false'", false],
    ["no watcher", "echo 'boolean false'", YES, false],
    ["no bus", "exit 1", "exit 1", false],
  ])("with %s", async (_name, hasWatcher, hasHost, available) => {
    desktopAnswers(hasWatcher, hasHost);
    const shell = createFakeShell();
    const tray = new TrayManager(shell, NO_WINDOW, "");
    // Two requests at the same time have to share one icon.
    await Promise.all([tray.setTrayEnabled(true), tray.setTrayEnabled(true)]);
    // No warning yet: it is due only after the delay, even when the answers are already known.
    expect(notified(shell)).toEqual([]);
    await warningDue();
    expect(tray.isTrayAvailable()).toBe(available);
    // The icon is made in each of these cases, also where the tray counts as unavailable. Being
    // available and having an icon are thus separate facts.
    expect(shell.trays.create).toHaveBeenCalledOnce();
    expect(notified(shell)).toEqual(available ? [] : ["System tray unavailable"]);
  });

  test("is unavailable when its icon can't be made", async () => {
    desktopAnswers(YES, YES);
    const shell = createFakeShell();
    // The desktop says yes to both questions here, so it is the failed icon alone that makes the
    // tray unavailable.
    shell.trays.create.mockRejectedValue(new Error("refused"));
    const tray = new TrayManager(shell, NO_WINDOW, "");
    await tray.setTrayEnabled(true);
    await warningDue();
    expect(tray.isTrayAvailable()).toBe(false);
    expect(notified(shell)).toEqual(["System tray unavailable"]);
  });

  test("leaves no icon when it is switched off while the icon is being made", async () => {
    const shell = createFakeShell();
    const tray = new TrayManager(shell, NO_WINDOW, "");
    const icon = { setMenu: vi.fn(), destroy: vi.fn(), isShown: () => true };
    // Switches the tray off from inside the making of the icon and hands the icon over only
    // afterwards. The manager must then destroy an icon it no longer wants. Switching off must not
    // wait for the icon in progress either, or the two would wait for each other forever.
    shell.trays.create.mockImplementation(() => tray.setTrayEnabled(false).then(() => icon));
    await tray.setTrayEnabled(true);
    await warningDue();
    expect(icon.destroy).toHaveBeenCalledOnce();
    expect(notified(shell)).toEqual([]);
  });

  test("gives a hidden window back when the panel goes", async () => {
    const { shell, window } = await runWithTray();
    const panelChange = shell.trays.create.mock.lastCall![0].onPanelChange;
    window.close();
    expect(window.isVisible()).toBe(false);
    // The new script goes in front of the old one, so when the panel change makes the manager ask
    // again, it learns that the watcher is gone. A hidden window could then no longer be reached
    // through the icon, so it has to come back.
    desktopAnswers("echo 'boolean false'", YES);
    panelChange();
    await expect.poll(window.isVisible).toBe(true);
  });

  test("hides the window without asking, and explains that once per profile", async () => {
    const { shell, window, editFile } = await runWithTray();
    // The edits would lead to a question if the window were really closed. Hiding loses nothing,
    // so none is asked.
    await editFile("notes.md");
    window.close();
    expect(window.state).toMatchObject({ visible: false, destroyed: false });
    expect(shell.dialogs.confirmWarning).not.toHaveBeenCalled();
    await expect.poll(() => notified(shell)).toEqual(["Oru Desktop is still running"]);
    shell.trays.create.mock.lastCall?.[0].onClick();
    expect(window.isVisible()).toBe(true);

    // A new manager on a new shell but with the same profile: the explanation was already given
    // there, so it is not repeated.
    const nextRun = createFakeShell();
    await new TrayManager(nextRun, NO_WINDOW, "").notifyFirstHide();
    expect(notified(nextRun)).toEqual([]);
  });

  test("follows the language, and gives a hidden window back when it is switched off", async () => {
    const { window, bridge, icon } = await runWithTray();
    await bridge.settings.save({ language: "zh-CN" });
    expect(icon.setMenu.mock.lastCall[0][0].label).toBe("显示 Oru Desktop");
    // The window is hidden first, so that switching the setting off has something to bring back.
    // Without it the window would stay hidden with no icon to call it up.
    window.close();
    await bridge.settings.save({ minimizeToTrayOnClose: false });
    expect(window.isVisible()).toBe(true);
    expect(icon.destroy).toHaveBeenCalledOnce();
  });

  // Closing only hides the window in this mode, but a quit must still end the process and take the
  // icon away.
  test("does not hold a quit", async () => {
    const { shell, icon } = await runWithTray();
    shell.app.quit();
    await vi.waitFor(() => expect(shell.app.exit).toHaveBeenCalledWith(0));
    expect(icon.destroy).toHaveBeenCalledOnce();
  });
});
