/*
 * Checks what the window shows as it opens: which view, in which colours and language, and with
 * which conversation. Several tests launch the app once to leave settings or a session behind,
 * then install a script in the page and reload. The script watches the document from its
 * beginning, because a wrong first frame would be gone before a check from outside could see it.
 * The others try a narrow window, a dropped folder and a refused image.
 */
import { launchApp } from "@test/support/app";
import { installEngine } from "@test/support/engine";
import { tempDir } from "@test/support/sandbox";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";

/**
 * Returns a function so that expect.poll can ask again; a single look needs the second pair of
 * brackets. Views that are in the document but hidden are passed over.
 */
const shownView = (page: Page) => () => page.locator("[data-view]:visible").getAttribute("data-view");
const runtimes = (page: Page) => () => page.evaluate(() => oruDesktop.session.listRuntimes());

test("the last conversation is resumed behind the workspace, and a reload keeps the view", async () => {
  const [home, workspace] = [tempDir("home"), tempDir("project")];
  // The session must be on disk before the launch, which looks for something to resume.
  const sessionPath = installEngine({}, { home }).pastSession({ cwd: workspace, messages: ["Hello", "Hi"] });
  const { page, pageErrors } = await launchApp({ home, workspace });
  await expect.poll(runtimes(page)).toMatchObject([{ sessionPath, status: "running" }]);
  expect(await shownView(page)()).toBe("project");

  await page.keyboard.press("Control+Comma");
  await expect.poll(shownView(page)).toBe("settings");
  await page.reload();
  await expect.poll(shownView(page)).toBe("settings");
  expect(pageErrors).toEqual([]);
});

test("the first frame has the colours, and the first text the language, of last time", async () => {
  const first = await launchApp({
    workspace: tempDir("project"),
    settings: { theme: "nord", language: "zh-CN" },
  });
  // Restarting before the language has taken effect could leave nothing for the next start to
  // remember.
  await expect.poll(() => first.page.getAttribute("html", "lang")).toBe("zh-CN");

  const { page } = await first.restart();
  await page.addInitScript(() =>
    addEventListener("DOMContentLoaded", () => {
      // The colour is read when the document has been parsed, the language at the first change to
      // the root's children. The ??= keeps that first record when later changes follow.
      const { backgroundColor } = getComputedStyle(document.body);
      new MutationObserver(() => {
        document.body.dataset.firstFrame ??= `${backgroundColor} ${document.documentElement.lang}`;
      }).observe(document.getElementById("root")!, { childList: true });
    }),
  );
  await page.reload();
  await expect.poll(() => page.getAttribute("body", "data-first-frame")).toBe("rgb(46, 52, 64) zh-CN");
});

test("a narrow window hides the sidebar, and shows it over a backdrop on request", async () => {
  const { page } = await launchApp({ workspace: tempDir("project") });
  await page.setViewportSize({ width: 640, height: 600 });
  await page.getByRole("button", { name: "Show sidebar" }).click();
  // While the sidebar is open over it, the main part is inert and can't be reached.
  await page.locator("[inert]:has(main)").waitFor();
  // At 600 of 640 pixels the click is near the right edge, on the backdrop, and closes the
  // sidebar.
  await page.mouse.click(600, 300);
  await page.getByRole("button", { name: "Show sidebar" }).waitFor();
});

test("a dropped folder becomes the first workspace", async () => {
  const folder = tempDir("dropped");
  const { page } = await launchApp();
  await page.getByRole("button", { name: "Create an account" }).waitFor();
  // Playwright's mouse can't carry files from outside the browser, so the drag is sent through the
  // DevTools protocol, in the order of a real one.
  const browser = await page.context().newCDPSession(page);
  for (const type of ["dragEnter", "dragOver", "drop"] as const) {
    await browser.send("Input.dispatchDragEvent", {
      type,
      x: 300,
      y: 300,
      data: { items: [], files: [folder], dragOperationsMask: 1 },
    });
  }
  await expect.poll(shownView(page)).toBe("chat");
  expect(await page.evaluate(() => oruDesktop.workspace.list())).toMatchObject([{ path: folder }]);
});

test("the page's policy refuses outside images", async () => {
  const { page } = await launchApp();
  const refused = await page.evaluate(
    () =>
      new Promise((resolve) => {
        // The listener is there before the image is asked for. A mere failure to load doesn't
        // settle the promise, so without a violation the test runs out of time.
        addEventListener("securitypolicyviolation", (event) => resolve(event.effectiveDirective));
        new Image().src = "http://127.0.0.1:9/pixel.png";
      }),
  );
  expect(refused).toBe("img-src");
});

test("a window that opens on the chat is ready for typing, and never shows an empty one before its session", async () => {
  const [home, workspace] = [tempDir("home"), tempDir("project")];
  installEngine({}, { home }).pastSession({ cwd: workspace, messages: ["Hello", "Hi"] });
  const { page } = await launchApp({ home, workspace, settings: { openToHomeOnLaunch: false } });
  await page.getByRole("log").getByText("Hello").waitFor();
  await expect.poll(() => page.locator("textarea:focus").count()).toBe(1);

  // Watches the document, as the body doesn't exist yet when this script runs, and attributes too,
  // because a view can be shown without any node being added.
  await page.addInitScript(() =>
    new MutationObserver(() => {
      const emptyChat = document.querySelector('[data-view="chat"] [role="img"][aria-label="Morlex Oru"]');
      // The option makes an element under visibility: hidden count as not shown, so a chat that is
      // prepared out of sight leaves no mark.
      if (emptyChat?.checkVisibility({ visibilityProperty: true })) document.body.dataset.sawEmptyChat ??= "";
    }).observe(document, { childList: true, subtree: true, attributes: true }),
  );
  await page.reload();
  await page.getByRole("log").getByText("Hello").waitFor();
  // The attribute is null only if the mark was never set during the reload.
  expect(await page.getAttribute("body", "data-saw-empty-chat")).toBeNull();
});
