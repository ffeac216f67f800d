// The whole application on a desktop of its own: X server, window manager, session bus and real keys.
import { type App, type LaunchOptions, launchApp } from "@test/support/app";
import { canShowWindows } from "@test/support/display";
import { installEngine } from "@test/support/engine";
import { commandLineOf, descendantsOf } from "@test/support/processes";
import { isInstalled } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { playNotificationServer, playPanel, startSessionBus } from "@test/support/session-bus";
import { describe, expect, test } from "vitest";

const TITLE = "Morlex Oru";
const QUESTION = "Unsaved changes";
const TRAY_QUIT_ITEM = 3;

/**
 * Starts the application with a display and opens a new conversation, so that `field` is there for
 * the tests to write in. `options` are spread last and can replace the workspace.
 */
async function launchOnDesktop(options: LaunchOptions = {}) {
  const app = await launchApp({ workspace: tempDir("harbour"), display: true, ...options });
  const { run, titles } = app.display!;
  const field = app.page.locator("[data-view=home] textarea");
  await app.page.locator("[data-view=project]").waitFor();
  await app.page.getByRole("button", { name: "New conversation" }).click();
  await field.waitFor();
  const hasFocus = () => app.page.evaluate(() => document.hasFocus());
  // xdotool fails while no window is active, for instance between two windows. The empty title
  // lets the polling go on.
  const focusedTitle = () => run("xdotool", "getactivewindow", "getwindowname").catch(() => "");

  return {
    ...app,
    field,
    titles,
    hasFocus,
    // Asks the window manager to close the window with exactly this title, as its close button
    // would.
    closeWindow: () => run("wmctrl", "-F", "-c", TITLE),
    /** Waits until the window of that title has the keyboard. */
    async xdotool(title: string, ...args: string[]) {
      // Real keys go to whichever window is active, so sending them early would hit the wrong one.
      await expect.poll(focusedTitle).toBe(title);
      // For the main window the page has to have the focus as well, not just the frame around it.
      if (title === TITLE) await expect.poll(hasFocus).toBe(true);
      await run("xdotool", ...args);
    },
    async leaveUnsavedText() {
      // The text alone isn't what the tests rely on for the question; the report below marks the
      // editor as unsaved.
      await field.fill("half a thought");
      // The report has no reply, but a later call can't overtake it.
      await app.page.evaluate(() => {
        oruDesktop.ui.setEditorDirty(true, "notes.md");
        return oruDesktop.system.getVersion();
      });
    },
  };
}

type Desktop = Awaited<ReturnType<typeof launchOnDesktop>>;

const activeName = ({ page }: App) =>
  page.evaluate(async () => (await oruDesktop.workspace.getActive())?.name);

/** "Keep editing" is the default, and "Discard changes" stands beside it. */
async function answer(app: Desktop, choice: "keep" | "discard") {
  // Return takes the default; Right first moves to the button beside it.
  await app.xdotool(QUESTION, "key", ...(choice === "keep" ? ["Return"] : ["Right", "Return"]));
  // Waits until the question is gone, or the next key could still land in it.
  await expect.poll(app.titles).not.toContain(QUESTION);
}

describe.runIf(canShowWindows && ["zenity", "dbus-daemon"].every(isInstalled))("on a desktop", () => {
  test("reload, close and quit ask about unsaved text, and go on only after a discard", async () => {
    const app = await launchOnDesktop();
    await app.leaveUnsavedText();
    // Two of these keys close the window, one reloads and one quits. The answer is "keep" each
    // time, so one start serves all four, and the key is named if the text is lost.
    for (const key of ["ctrl+r", "ctrl+w", "alt+F4", "ctrl+q"]) {
      await app.xdotool(TITLE, "key", key);
      await answer(app, "keep");
      expect(await app.field.inputValue(), key).toBe("half a thought");
    }

    // Listened for before the key is pressed, so that a quick reload isn't missed.
    const reloaded = app.page.waitForEvent("load");
    await app.xdotool(TITLE, "key", "ctrl+shift+r");
    await answer(app, "discard");
    await reloaded;
    // Only what nothing keeps is discarded.
    expect(await app.field.inputValue()).toBe("half a thought");

    // The discard above has settled the earlier report, so the text is reported as unsaved again
    // before the window is closed.
    await app.leaveUnsavedText();
    await app.closeWindow();
    await answer(app, "discard");
    expect(await app.exited).toBe(0);
  });

  test("an enlarged page finds its window as large as before at the next start", async () => {
    const app = await launchOnDesktop();
    const boundsOf = ({ page }: App) => page.evaluate(() => [screenX, screenY, outerWidth, outerHeight]);
    // Measured before enlarging. The scale of 1.5 must come back after the restart without the
    // window having grown or shrunk with it.
    const bounds = await boundsOf(app);
    await app.xdotool(TITLE, "key", "ctrl+plus", "ctrl+plus", "ctrl+plus");
    const scaleOf = ({ page }: App) => page.evaluate(() => devicePixelRatio);
    await expect.poll(() => scaleOf(app)).toBe(1.5);
    const again = await app.restart();
    await expect.poll(() => scaleOf(again)).toBe(1.5);
    await expect.poll(() => boundsOf(again)).toEqual(bounds);
  });

  test("the menu's key opens the system's folder dialog, and its choice becomes the workspace", async () => {
    const app = await launchOnDesktop();
    await app.xdotool(TITLE, "key", "ctrl+o");
    await expect.poll(app.titles).toHaveLength(2);
    // The dialog's title is the system's choice, so it is read from the list instead of being
    // written down here.
    const [, dialog = ""] = await app.titles();
    await app.xdotool(dialog, "key", "ctrl+l");
    // The path goes into the entry opened by Ctrl+L. The poll below presses Return anew every 500
    // ms until the main window is the last one left.
    await app.xdotool(dialog, "type", tempDir("lighthouse"));
    // The dialog takes Enter only once it has looked the folder up.
    await expect
      .poll(() => app.display!.run("xdotool", "key", "Return").then(app.titles), { interval: 500 })
      .toEqual([TITLE]);
    await expect.poll(() => activeName(app)).toBe("lighthouse");
  });

  test("closing hides to the tray of a late panel with the text intact; the icon brings it back, and its Quit asks", async () => {
    // A bus of the test's own keeps the desktop's real panel and notifications out. The
    // notification server is there before the application starts.
    const env = { DBUS_SESSION_BUS_ADDRESS: await startSessionBus() };
    const notifications = await playNotificationServer();
    const hints = () => notifications.shown.filter(({ title }) => title === "Oru Desktop is still running");
    const app = await launchOnDesktop({ env, settings: { minimizeToTrayOnClose: true } });
    /** Until the panel has the icon, and the host's last probe has ended, a close is taken for real. */
    async function playTakenPanel() {
      const panel = await playPanel();
      await expect.poll(() => panel.items).toHaveLength(1);
      await expect.poll(panel.wasProbed).toBe(true);
      // Looks through the command lines of all processes below the host for a probe that is still
      // running.
      await expect
        .poll(() => descendantsOf(app.process.pid!).map(commandLineOf).join())
        .not.toContain("dbus-send");
      return panel;
    }
    const panel = await playTakenPanel();
    await app.leaveUnsavedText();

    await app.closeWindow();
    // No window is left, yet the application runs on, as the click on the icon shows.
    await expect.poll(app.titles).toEqual([]);
    await expect.poll(hints).toHaveLength(1);
    await panel.click();
    await expect.poll(app.titles).toEqual([TITLE]);
    await expect.poll(app.hasFocus).toBe(true);
    expect(await app.field.inputValue()).toBe("half a thought");

    await app.closeWindow();
    await expect.poll(app.titles).toEqual([]);
    // With the panel gone there is no icon to click, so the hidden window has to come back by
    // itself.
    panel.close();
    await expect.poll(app.titles).toEqual([TITLE]);

    // The icon must also find its way to a panel that starts after another has ended.
    const restarted = await playTakenPanel();
    await restarted.choose(TRAY_QUIT_ITEM);
    await expect.poll(app.titles).toEqual([TITLE, QUESTION]);
    await answer(app, "discard");
    expect(await app.exited).toBe(0);
    // The window was hidden twice, but the hint is shown once.
    expect(hints()).toHaveLength(1);
  });

  test("without a panel the user is told, and closing is real", async () => {
    // No panel is started on this bus, so nothing can take the icon.
    const env = { DBUS_SESSION_BUS_ADDRESS: await startSessionBus() };
    const notifications = await playNotificationServer();
    const app = await launchOnDesktop({ env, settings: { minimizeToTrayOnClose: true } });
    await expect.poll(() => notifications.shown).toMatchObject([{ title: "System tray unavailable" }]);
    // The setting to hide is on, but a hidden window could not be reached again, so the
    // application ends with code 0.
    await app.closeWindow();
    expect(await app.exited).toBe(0);
  });

  test("a turn that ends unseen is announced, and a click restores the window on its workspace", async () => {
    const env = { DBUS_SESSION_BUS_ADDRESS: await startSessionBus() };
    const notifications = await playNotificationServer();
    const home = tempDir("home");
    // The turn waits at its hold until the test releases it, so it can't end while the window is
    // still in view.
    const engine = installEngine({ turns: [{ steps: [{ hold: "turn" }, { say: "Moored." }] }] }, { home });
    const app = await launchOnDesktop({ home, env, settings: engine.settings() });
    await app.field.fill("Bring her in");
    await app.field.press("Control+Enter");
    // The prompt must have reached the engine before the workspace is switched.
    await expect.poll(() => engine.received("prompt")).toHaveLength(1);
    // Makes another workspace the active one, so that the click on the notification has something
    // to switch back. The folder is passed as an argument because the function runs in the page.
    await app.page.evaluate(async (path) => {
      await oruDesktop.workspace.setActive((await oruDesktop.workspace.create("elsewhere", path)).id);
    }, tempDir());
    await app.page.reload();
    // Until a page is drawn, the browser drops the keys pressed in it.
    await app.page.getByText("elsewhere").first().waitFor();
    await app.xdotool(TITLE, "key", "ctrl+m");
    await expect.poll(app.hasFocus).toBe(false);

    // The window is out of sight now, and the turn may end.
    engine.release("turn");
    await expect
      .poll(() => notifications.shown)
      .toEqual([{ title: "harbour", body: "Oru finished working. Click to open the finished session." }]);
    // The click has to do three things: bring the window back, return to harbour, and show the
    // finished reply.
    notifications.click(1);
    await expect.poll(app.hasFocus).toBe(true);
    await expect.poll(() => activeName(app)).toBe("harbour");
    await app.page.getByText("Moored.").first().waitFor();
  });
});
