/*
 * Handles the window from outside as a user and a window manager would, with keys from xdotool and
 * closing and resizing by wmctrl, then asks the host and the page what came of it. The tests share
 * one display, and its keys go to whatever has the focus. Therefore launch waits until "Bare" is
 * the only title, which also means that windows of earlier tests are gone, and until the window is
 * visible and focused.
 */
import { canShowWindows, type Display, startDisplay } from "@test/support/display";
import { afterAll, beforeAll, describe, expect, it } from "vitest";
import { type BareApp, launchBareApp } from "./bare-app";

describe.skipIf(!canShowWindows)("the window on a screen", () => {
  let display: Display;
  beforeAll(async () => {
    display = await startDisplay("1600x1000");
  });
  afterAll(() => display.stop());

  const press = (...keys: string[]) => display.run("xdotool", "key", ...keys);
  // Left, top, width and height, so index 2 in the tests below is the width.
  const boundsOf = ({ page }: BareApp) => page.evaluate(() => [screenX, screenY, outerWidth, outerHeight]);
  const stateOf = (app: BareApp) => app.inHost(({ window }) => [window.isVisible(), window.isFocused()]);

  async function launch() {
    const app = await launchBareApp({ display });
    await expect.poll(display.titles).toEqual(["Bare"]);
    await expect.poll(() => stateOf(app)).toEqual([true, true]);
    return app;
  }

  it("stands where it is placed and keeps its minimum size", async () => {
    const app = await launch();
    await expect.poll(() => boundsOf(app)).toEqual([300, 150, 1000, 700]);
    // The numbers are gravity, x, y, width and height, where -1 leaves a value as it is. A width
    // of 600 is asked for and the minimum of 800 has to come out.
    await display.run("wmctrl", "-r", "Bare", "-e", "0,-1,-1,600,650");
    await expect.poll(async () => (await boundsOf(app))[2]).toBe(800);
  });

  it("turns a close into a question, hides with its page alive, and comes back focused", async () => {
    const app = await launch();
    await app.setBody("<input value=unsaved>");
    await app.inHost(({ window }) => {
      // The handler removes itself on its first run: the first close only hides the window, while
      // the second, at the end of the test, goes through and ends the host.
      const undo = window.onCloseRequested((close) => {
        close.preventDefault();
        window.hide();
        undo();
      });
    });
    await display.run("wmctrl", "-c", "Bare");
    await expect.poll(display.titles).toEqual([]);
    // That the page still answers shows it was hidden and not unloaded. The input was added at run
    // time, so a reload would have lost it too.
    await expect.poll(() => app.page.evaluate(() => document.visibilityState)).toBe("hidden");
    expect(await stateOf(app)).toEqual([false, false]);

    await app.inHost(({ window }) => window.show());
    await expect.poll(() => stateOf(app)).toEqual([true, true]);
    expect(await app.page.inputValue("input")).toBe("unsaved");
    await display.run("wmctrl", "-c", "Bare");
    expect(await app.exited).toBe(0);
  });

  it("swallows the browser's keys and runs the menu's", async () => {
    const app = await launch();
    await app.inHost(({ shell, note }) => {
      const roles = ["toggleDevTools", "toggleFullScreen", "minimize", "quit"] as const;
      // Its key is pressed after all the others, so once "last" is noted, the keys before it have
      // had their turn as well.
      const last = { label: "", accelerator: "CmdOrCtrl+O", click: () => note("last") };
      shell.windows.setMenu([{ label: "", items: [last, ...roles.map((role) => ({ label: "", role }))] }]);
    });
    await press(
      "ctrl+n",
      "ctrl+t",
      "ctrl+shift+n",
      "ctrl+w",
      "ctrl+r",
      "F5",
      "ctrl+p",
      "ctrl+u",
      "F12",
      "ctrl+o",
    );
    await expect.poll(app.events).toEqual(["last"]);
    // A new window, a source view or the developer tools would have added a title.
    expect(await display.titles()).toEqual(["Bare"]);

    // The browser's zoom changes this ratio, which lets the page itself report it.
    const scale = () => app.page.evaluate(() => devicePixelRatio);
    await press("ctrl+equal");
    await expect.poll(scale).toBeGreaterThan(1);
    await press("ctrl+0");
    await expect.poll(scale).toBe(1);

    await press("F11");
    // The full size of the display started above. Leaving full screen has to bring back the width
    // of 1000 that the window opened with.
    await expect.poll(() => boundsOf(app)).toEqual([0, 0, 1600, 1000]);
    await press("F11");
    await expect.poll(async () => (await boundsOf(app))[2]).toBe(1000);

    await press("ctrl+m");
    await expect.poll(() => stateOf(app)).toEqual([false, false]);
    // Keys from the display reach only a focused window, so it has to be back before ctrl+q can
    // work.
    await app.inHost(({ window }) => window.show());
    await expect.poll(() => stateOf(app)).toEqual([true, true]);
    await press("ctrl+q");
    expect(await app.exited).toBe(0);
  });

  it("opens and closes the developer tools", async () => {
    const app = await launch();
    await app.inHost(({ shell }) =>
      shell.windows.setMenu([{ label: "", items: [{ label: "", role: "toggleDevTools" }] }]),
    );
    await press("ctrl+shift+i");
    await expect.poll(display.titles).toEqual(["Bare", expect.stringContaining("DevTools")]);
    // Through Playwright the key goes to this page. From the display it would go to the focused
    // window, which may now be the developer tools.
    await app.page.keyboard.press("Control+Shift+I");
    await expect.poll(display.titles).toEqual(["Bare"]);
  });

  it("has the page show a notification where the system offers nothing", async () => {
    const app = await launchBareApp({ display, env: { PATH: "/nowhere" } });
    const shown = await app.page.evaluateHandle(() => {
      const all: Notification[] = [];
      // Keeps each notification that the page creates in an array that the test holds by a handle.
      // It has to be in place before the host asks for one.
      window.Notification = class extends Notification {
        constructor(title: string, options?: NotificationOptions) {
          super(title, options);
          all.push(this);
        }
      };
      return all;
    });
    await app.inHost(({ shell, note }) =>
      shell.notifications.show({ title: "Done", body: "b", onClick: () => note("click") }),
    );
    await expect.poll(() => shown.evaluate((all) => all.map(({ title }) => title))).toEqual(["Done"]);
    await shown.evaluate(([first]) => first!.dispatchEvent(new Event("click")));
    await expect.poll(app.events).toEqual(["click"]);
  });

  it("holds a system-wide key against other programs until it lets go", async () => {
    // The array's elements are awaited in turn, here and for the two registrations, so the first
    // app has the key before the second asks for it.
    const [first, second] = [await launchBareApp({ display }), await launchBareApp({ display })];
    const register = (app: BareApp) =>
      app.inHost(({ shell, note }) =>
        shell.shortcuts.register("CommandOrControl+Shift+.", () => note("pressed")),
      );
    expect([await register(first), await register(second)]).toEqual([true, false]);
    await press("ctrl+shift+period");
    await expect.poll(first.events).toEqual(["pressed"]);
    await first.inHost(({ shell }) => shell.shortcuts.unregisterAll());
    // Asks again until it succeeds, as the release may take a moment to take effect.
    await expect.poll(() => register(second)).toBe(true);
  });
});
