/*
 * Checks how the window shows HTML, Markdown, images and PDF files. HTML pages and the PDF viewer
 * live in frames of their own, so they are found through the frame's URL and polled until they
 * have settled. A local server and a script that rewrites its own paragraph reveal what a page was
 * allowed to do. Trust is given through the window's button, and the tests compare the page before
 * and after it.
 */
import { once } from "node:events";
import { cpSync, rmSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { createRepo } from "@test/support/git";
import { expectAccessible, folderWith } from "@test/window/composer/open-chat";
import type { Page } from "playwright-core";
import { expect, onTestFinished, test, vi } from "vitest";
import { openFiles } from "./open-files";

const DEMO_FILES = new URL("../../demo/sample-project/docs", import.meta.url);
const FRAME_WAIT = { timeout: 30_000 };

const frameAt = (page: Page, part: string) => page.frames().find((frame) => frame.url().includes(part));
/**
 * Looks the frame up anew on each call, because a reloaded preview may have replaced it. A missing
 * frame or paragraph gives undefined or null instead of an error, so polling goes on.
 */
const paragraphOf = (page: Page, part: string) =>
  frameAt(page, part)
    ?.locator("p")
    .textContent({ timeout: 1000 })
    .catch(() => null);

test("a page of an untrusted project runs no script and reaches no server, until the project is trusted", async () => {
  const asked: string[] = [];
  const server = createServer((request, response) => {
    asked.push(request.url!);
    // Port 0 lets the system choose a free port, which can be read once the server is listening.
    response.end();
  }).listen(0, "127.0.0.1");
  onTestFinished(() => void server.close());
  await once(server, "listening");
  const site = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  // The name has a `#`, which must travel as `%23`; unescaped, it would cut the URL off there. The
  // image and the script ask for different paths, so the server can tell which of them got
  // through.
  const { page, open, preview, editor, button } = await openFiles(
    folderWith({
      "x y/a#b.html": `<p>still</p><img alt="" src="${site}/image">
        <script>document.querySelector("p").textContent = "ran"; fetch("${site}/script", { mode: "no-cors" })</script>`,
    }),
  );
  const shown = () => paragraphOf(page, "a%23b.html");
  const notice = preview.getByText("Scripts are disabled for this untrusted workspace's preview.");

  await open("a#b.html");
  await notice.waitFor();
  await expect.poll(shown, FRAME_WAIT).toBe("still");
  // The page's load event comes after its image and inline script have been dealt with. Checking
  // the requests earlier could pass merely because none had been made yet.
  await frameAt(page, "a%23b.html")?.waitForLoadState();
  await expectAccessible(page);
  expect([await shown(), asked]).toEqual(["still", []]);

  await button("Trust workspace").click();
  await expect.poll(shown, FRAME_WAIT).toBe("ran");
  // Sorted, as the two requests can arrive in either order.
  await expect.poll(() => asked.toSorted()).toEqual(["/image", "/script"]);
  expect(await notice.count()).toBe(0);

  await button("Source").click();
  await editor.fill("<p>edited</p>");
  await button("Preview").click();
  // The HTML preview shows the file on disk, so the unsaved paragraph isn't in it until the save.
  await expect.poll(shown, FRAME_WAIT).toBe("ran");
  await button("Save file").click();
  await expect.poll(shown, FRAME_WAIT).toBe("edited");
});

test("Markdown, pictures and PDF files", async () => {
  // The 99 paragraphs push the heading out of view, and following the link has to scroll to it.
  const guide = `[Getting there](#getting-there)\n\n${"Text\n\n".repeat(99)}## Getting there\n`;
  const project = folderWith({ "README.md": "# Title\n", "guide.md": guide, "broken.png": "no picture" });
  cpSync(DEMO_FILES, project, { recursive: true });
  const { page, open, preview, editor, button, press, onDisk } = await openFiles(project);
  // An image that couldn't be decoded has a natural width of 0, whatever space it takes up on the
  // page.
  const widthOf = (name: string) =>
    page.getByRole("img", { name }).evaluate((image: HTMLImageElement) => image.naturalWidth);

  await open("README.md");
  await preview.getByRole("heading", { name: "Title" }).waitFor();
  await button("Source").click();
  await editor.fill("# Unsaved");
  await button("Preview").click();
  // Unlike the HTML page, Markdown is shown with its unsaved edits.
  await preview.getByRole("heading", { name: "Unsaved" }).waitFor();
  await expectAccessible(page);
  await button("Source").click();
  // The undo history has to outlast the switch to the preview and back.
  for (const [key, text] of [
    ["z", "# Title"],
    ["Shift+Z", "# Unsaved"],
  ]) {
    await editor.press(`Control+${key}`);
    await expect.poll(() => editor.textContent()).toBe(text);
  }
  await button("Revert changes").click();
  // The key saves from the preview, too.
  await editor.fill("# Saved");
  await button("Preview").click();
  await preview.getByRole("heading", { name: "Saved" }).waitFor();
  await press("Control+s");
  await expect.poll(() => onDisk("README.md")).toBe("# Saved");

  await open("guide.md");
  await preview.getByRole("link").click();
  const heading = preview.getByRole("heading", { name: "Getting there" });
  await expect
    .poll(() => heading.evaluate((line) => line.getBoundingClientRect().top < innerHeight))
    .toBe(true);

  await open("broken.png");
  await page.getByText("Not a supported image file").waitFor();
  await open("logo.svg");
  const drawing = page.getByRole("img", { name: "logo.svg" });
  await expect.poll(() => drawing.evaluate((frame) => frame.clientWidth)).toBe(160);
  await open("who-paid.png");
  await expect.poll(() => widthOf("who-paid.png")).toBe(360);
  await expectAccessible(page);

  await open("hotel-receipt.pdf");
  // Chromium shows PDF files with a built-in extension, hence the scheme of the frame's URL.
  const viewer = await vi.waitUntil(() => frameAt(page, "chrome-extension://"), FRAME_WAIT);
  // Reads the viewer's own record of the document. It has an entry per page, so a length of 1
  // proves that the one-page file was really parsed and not just framed.
  const pages = () =>
    viewer
      .locator("pdf-viewer")
      .evaluate((element) => Reflect.get(element, "documentDimensions")?.pageDimensions);
  await expect.poll(pages, FRAME_WAIT).toHaveLength(1);
  expect(await button("Save file").count()).toBe(0);

  await press("Control+Shift+F");
  await page.keyboard.type("receipt");
  await page.getByRole("option").waitFor();
  rmSync(join(project, "hotel-receipt.pdf"));
  await press("Enter");
  await preview.getByText("This file no longer exists").waitFor();
  await button("Close editor").press("Enter");
  // Closed by keyboard, the preview must hand the focus back to a row of the tree.
  await page.locator('[role="treeitem"]:focus').waitFor();
});

test("in a linked task the tree follows the focus, and only the main repository's pages can be trusted", async () => {
  const html = `<p>still</p><script>document.querySelector("p").textContent = "ran"</script>`;
  const repos = {
    app: createRepo("app", { "app.html": html }),
    api: createRepo("api", { "api.html": html }),
  };
  const { page, open, preview, button, showTechnicalDetails } = await openFiles(repos.app);
  // The set and its task are made through the application's own bridge, without its dialogs. The
  // reload afterwards makes the page start from the new active task.
  await page.evaluate(async ({ app, api }) => {
    const members = [
      { name: "app", sourcePath: app, role: "main" as const },
      { name: "api", sourcePath: api, role: "linked" as const },
    ];
    const set = await oruDesktop.repoSets.save({ name: "Shop", members });
    const task = await oruDesktop.linkedTask.create({ setId: set.id, mode: "isolated" });
    await oruDesktop.workspace.setActive(task.id);
  }, repos);
  await page.reload();
  await showTechnicalDetails();
  await button("File tree").click();

  await open("app.html");
  await button("Trust workspace").click();
  await expect.poll(() => paragraphOf(page, "app.html"), FRAME_WAIT).toBe("ran");

  // `pressed: false` picks the button of the repository that isn't chosen yet.
  await page.getByRole("button", { name: /^api/, pressed: false }).click();
  await open("api.html");
  // The trust given to `app` a moment ago must not carry over to `api`.
  await preview.getByText("Scripts are disabled").waitFor();
  await expect.poll(() => paragraphOf(page, "api.html"), FRAME_WAIT).toBe("still");
});
