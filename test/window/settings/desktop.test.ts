// The settings that act outside the window.
import { cpSync, existsSync, mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { launchApp } from "@test/support/app";
import { canShowWindows } from "@test/support/display";
import { installEngine } from "@test/support/engine";
import { isInstalled } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { playNotificationServer, playPanel, startSessionBus } from "@test/support/session-bus";
import { describe, expect, inject, onTestFinished, test } from "vitest";
import { openSettings } from "./open-settings";

/** This run's build, marked as installed: only such a one starts at login. */
function installedBuild(): string {
  // The build is shared by the whole run, so the marker goes into a copy of it.
  const built = inject("outDir");
  const folder = mkdtempSync(`${built}-installed-`);
  // Deleting the folder takes the links with it, not what they point to.
  onTestFinished(() => rmSync(folder, { recursive: true }));
  for (const name of readdirSync(built)) {
    // "main" has to be a real copy because the marker is written into it below. Through a link it
    // would land in the shared build and mark that as installed too.
    if (name === "main") cpSync(join(built, name), join(folder, name), { recursive: true });
    else symlinkSync(join(built, name), join(folder, name));
  }
  writeFileSync(join(folder, "main", "packaged"), "");
  return folder;
}

describe.runIf(canShowWindows && isInstalled("dbus-daemon"))("on a desktop", () => {
  test("start at login and the tray need no Save, hold over a restart, and end with Reset", async () => {
    const config = tempDir("config");
    // The login entry is written below XDG_CONFIG_HOME, so a folder of its own keeps the test away
    // from the user's real autostart entries.
    const env = { DBUS_SESSION_BUS_ADDRESS: await startSessionBus(), XDG_CONFIG_HOME: config };
    const panel = await playPanel();
    const startsAtLogin = () => existsSync(join(config, "autostart", "oru-desktop.desktop"));
    const app = await launchApp({
      env,
      display: true,
      outDir: installedBuild(),
      workspace: tempDir("harbour"),
    });
    const { toggle } = await openSettings(app.page, "Behavior");
    await toggle("Auto Scroll").uncheck();
    await toggle("Run on Startup").check();
    await toggle("Minimize to Tray on Close").check();
    // The switch flips in the page first; the file and the tray item follow outside it, hence the
    // polling.
    await expect.poll(startsAtLogin).toBe(true);
    await expect.poll(() => panel.items).toHaveLength(1);
    // The two switches that act at once must not reload the form, or this unsaved edit would be
    // lost.
    expect(await toggle("Auto Scroll").isChecked()).toBe(false);

    const next = await openSettings((await app.restart()).page, "Behavior");
    // The list keeps the item of the first run, so the restarted app brings it from 1 to 2.
    await expect.poll(() => panel.items).toHaveLength(2);
    expect(await next.toggle("Run on Startup").isChecked()).toBe(true);
    await next.reset();
    // No polling here: by the time the button reads "Saved!" the entry must already be gone.
    expect(startsAtLogin()).toBe(false);
    await expect.poll(panel.properties).toContain("Error");
  });

  test("without notifications a turn ends unannounced, also after a restart", async () => {
    const env = { DBUS_SESSION_BUS_ADDRESS: await startSessionBus() };
    const notifications = await playNotificationServer();
    const home = tempDir("home");
    // Each turn stops at its hold until the test releases it, which leaves time to hide the window
    // first.
    const turns = ["quiet", "loud"].map((name) => ({
      match: name,
      steps: [{ hold: name }, { say: `Ended ${name}.` }],
    }));
    const engine = installEngine({ turns }, { home });
    const settings = { ...engine.settings(), openToHomeOnLaunch: false };
    const first = await launchApp({ home, env, settings, display: true, workspace: tempDir("harbour") });
    const before = await openSettings(first.page, "Behavior");
    await before.toggle("Desktop Notifications").uncheck();
    await before.save();

    // The quiet turn runs in the second process, which can know the switch only from what was
    // stored.
    const { page, display } = await first.restart();
    async function endTurnUnseen(name: string) {
      await page.locator("[data-composer] textarea").fill(name);
      await page.keyboard.press("Enter");
      await expect.poll(() => engine.received("prompt").at(-1)?.message).toBe(name);
      await display!.run("wmctrl", "-k", "on");
      // The turn may be released only once focus is gone, or it would end in a window that is in
      // use and prove nothing.
      await expect.poll(() => page.evaluate(() => document.hasFocus())).toBe(false);
      engine.release(name);
      await expect.poll(() => JSON.stringify(engine.sent("agent_end"))).toContain(`Ended ${name}.`);
      await display!.run("wmctrl", "-k", "off");
      await page.getByRole("log").getByText(`Ended ${name}.`).waitFor();
    }
    await page.getByRole("button", { name: "Run the test suite" }).waitFor();
    await endTurnUnseen("quiet");
    const after = await openSettings(page, "Behavior");
    await after.toggle("Desktop Notifications").check();
    await after.save();
    // Checked only after the settings were opened and saved again, so a late notification for the
    // quiet turn would count as well.
    expect(notifications.shown).toEqual([]);

    await page.keyboard.press("Control+N");
    await page.getByRole("button", { name: "Run the test suite" }).waitFor();
    await endTurnUnseen("loud");
    await expect.poll(() => notifications.shown).toHaveLength(1);
  });
});
