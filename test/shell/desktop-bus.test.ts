/*
 * Runs the tray, notifications and secret storage against a session bus started for the test, with
 * a played panel and notification server at the other end. The bus must be up before the code
 * under test connects. Signals cross it asynchronously, so their effects are polled for.
 */
import { createStatusNotifier } from "@main/shell/desktop/bus/status-notifier";
import { createLinuxNotifications } from "@main/shell/desktop/linux-notifications";
import { createSecureStrings } from "@main/shell/desktop/secure-strings";
import { createFakeShell } from "@test/support/fake-shell";
import { canHaveKeyring, startKeyring } from "@test/support/keyring";
import { isInstalled } from "@test/support/programs";
import { playNotificationServer, playPanel, startSessionBus } from "@test/support/session-bus";
import { describe, expect, onTestFinished, test, vi } from "vitest";

const trayOptions = () => ({
  iconPath: "/icons/icon.png",
  tooltip: "Morlex Oru",
  menu: [],
  onClick: vi.fn(),
  onPanelChange: vi.fn(),
});

describe.runIf(isInstalled("dbus-daemon"))("on a session bus", () => {
  test("the tray finds a panel that is late, shows its menu, hears clicks, and comes back to a restarted panel", async () => {
    await startSessionBus();
    const options = trayOptions();
    const quit = vi.fn();
    const tray = await createStatusNotifier(options);
    // Registered right after creation, so the tray is also removed when a later check fails.
    onTestFinished(tray.destroy);
    expect(tray.isShown()).toBe(false);
    const panel = await playPanel();
    await expect.poll(tray.isShown).toBe(true);
    tray.setMenu([{ label: "Show_it", click() {} }, { type: "separator" }, { label: "Quit", click: quit }]);

    expect(await panel.properties()).toContain("/icons/icon.png");
    expect(await panel.property("OverlayIconName")).toContain("UnknownProperty");
    // The underscore arrives doubled, because a single one in a menu label marks the access key.
    expect(await panel.menu()).toMatch(/"Show__it".*"separator".*"Quit"/s);
    await panel.click();
    // The separator takes a number too, so Quit is 3 and not 2.
    await panel.choose(3);
    expect([options.onClick.mock.calls.length, quit.mock.calls.length]).toEqual([1, 1]);

    panel.close();
    await expect.poll(tray.isShown).toBe(false);
    const restarted = await playPanel();
    // The new panel must receive the same item as the old one, without the tray being created
    // again.
    await expect.poll(() => restarted.items).toEqual(panel.items);
    await expect.poll(tray.isShown).toBe(true);
    expect(options.onPanelChange).toHaveBeenCalled();
  });

  test("there is no tray without a bus", async () => {
    // No bus is started in this test, so creating the tray has to fail rather than wait for a
    // panel.
    await expect(createStatusNotifier(trayOptions())).rejects.toThrow();
  });

  test("a click reaches the notification that was clicked", async () => {
    await startSessionBus();
    const server = await playNotificationServer();
    const { notifications, dispose } = createLinuxNotifications(
      () => "Morlex Oru",
      createFakeShell().notifications,
    );
    onTestFinished(dispose);
    const clicked: string[] = [];
    for (const title of ["one", "two"]) {
      await notifications.show({ title, body: "<i>done</i>", onClick: () => clicked.push(title) });
    }

    // The server may read the body as markup, so its signs are escaped and show up as typed.
    expect(server.shown[1]).toEqual({ title: "two", body: "&lt;i&gt;done&lt;/i&gt;" });
    // The second of the two notifications is clicked, and the handler of the first must stay
    // silent.
    server.click(2);
    await expect.poll(() => clicked).toEqual(["two"]);
  });

  test.runIf(canHaveKeyring)("secrets need a keyring and the right name", async () => {
    const secrets = createSecureStrings(() => "Morlex Oru");
    await startKeyring();
    const sealed = await secrets.encrypt("token 🔑");
    expect(sealed.includes("token")).toBe(false);
    // A new instance can open the secret, so what it needs lies in the keyring under the name and
    // not in the first instance.
    expect(await createSecureStrings(() => "Morlex Oru").decrypt(sealed)).toBe("token 🔑");
    await expect(createSecureStrings(() => "Other").decrypt(sealed)).rejects.toThrow();
  });
});
