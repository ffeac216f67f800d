/*
 * Checks the side preview of a file in an otherwise small workspace: where it lies at several
 * window sizes, and how it leads back to a page that refers to the file. The setup builds that
 * workspace through the page's own `oruDesktop` calls, in a fixed order, because the page's
 * reference needs the ids that the import returns. The test then measures `main` and the preview
 * against each other while the window shrinks and the preview is dragged wider. It closes the
 * preview with Escape, opens it again and follows the link.
 */
import { writeFileSync } from "node:fs";
import { delimiter, join } from "node:path";
import type { PageDocument } from "@shared/content/page-document";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { launchApp } from "@test/support/app";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

/** A workspace with one file, and a page that links to it. */
async function openWorkspace() {
  const [folder, bin, files] = [tempDir("harbour"), tempDir("bin"), tempDir("files")];
  const file = join(files, "ferries.txt");
  writeFileSync(file, "Horta to Madalena: 7:30, 9:00, 10:45\n");
  // This zenity prints the file's path as if a user had picked it. Its folder comes first in PATH,
  // so it is found before an installed one.
  standInProgram(bin, "zenity", { stdout: file });
  const app = await launchApp({ workspace: folder, env: { PATH: bin + delimiter + process.env.PATH } });
  await app.page.locator("[data-sidebar]").getByText("harbour").waitFor();
  // The function runs inside the page, where variables of the test don't exist; all it needs comes
  // from `oruDesktop`.
  await app.page.evaluate(async () => {
    const [workspace] = await oruDesktop.workspace.list();
    const { command, import: importFile } = oruDesktop.content;
    await command(workspace!.id, { type: "initialize", starter: "blank" });
    const imported = await importFile(workspace!.id, null);
    if (!imported.ok) throw new Error(imported.error);
    // The reference carries the content workspace's id from the import reply, while the commands
    // are addressed with the desktop workspace's id.
    const target = {
      authority: "workspace-content",
      workspaceId: imported.value.contentWorkspaceId,
      itemId: imported.value.items[0]?.id,
      targetKind: "file",
      blockId: "",
      revision: 0,
    };
    const content = [
      { type: "text", text: "Take the early one of the ", styles: {} },
      { type: "reference", props: { ...target, label: "Ferries", view: "inline" } },
    ];
    const document = [{ id: "b", type: "paragraph", props: {}, content, children: [] }] as PageDocument;
    const page = { id: "pico", parentId: null, title: "Two days on Pico", body: "", document };
    // A refusal comes back as a value. Throwing makes the setup fail here instead of at a missing
    // link later.
    const created = await command(workspace!.id, { type: "create-page", ...page });
    if (!created.ok) throw new Error(created.error);
  });
  return app;
}

test("a file is previewed beside the content, and leads to the page that links to it", async () => {
  const { page, pageErrors } = await openWorkspace();
  const preview = page.getByRole("complementary", { name: "Preview reference" });
  async function openPreview() {
    await page.keyboard.press("Control+K");
    await page.getByRole("dialog").getByRole("combobox").fill("ferries");
    await page.getByRole("option", { name: /^ferries.txt/ }).click();
    await preview.getByText("Horta to Madalena").waitFor();
  }
  // A gap of 0 means that the preview starts where `main` ends; a negative gap is the width by
  // which it covers `main`.
  const edges = async () => {
    const [main, side] = await Promise.all([page.locator("main").boundingBox(), preview.boundingBox()]);
    return { gap: side!.x - main!.x - main!.width, width: side!.width };
  };
  const mainWidth = async () => (await page.locator("main").boundingBox())?.width;
  const sidebar = page.locator("[data-sidebar]");

  await openPreview();
  await expect.poll(edges).toEqual({ gap: 0, width: 420 });
  // In a small window the sidebar makes room for the page, until the preview closes.
  await page.setViewportSize({ width: 900, height: 600 });
  // 900 less the preview's 420 is 480, so `main` has all the rest and no room is left for the
  // sidebar.
  await expect.poll(mainWidth).toBe(480);
  expect(await edges()).toEqual({ gap: 0, width: 420 });
  // The left edge is the handle. Dragging it to 10 asks for nearly the whole window, but the
  // preview stops at 60 percent: in a window 900 wide, it is 540 wide with a gap of -540.
  const { x } = (await preview.boundingBox())!;
  await page.mouse.move(x, 300);
  await page.mouse.down();
  await page.mouse.move(10, 300, { steps: 4 });
  await page.mouse.up();
  const windowWidth = await page.evaluate(() => document.documentElement.clientWidth);
  // Where even that leaves the page too little, the preview lies over it.
  await expect.poll(edges).toEqual({ gap: windowWidth * -0.6, width: windowWidth * 0.6 });
  await page.keyboard.press("Escape");
  await preview.waitFor({ state: "detached" });
  // The window is still small here, so it is the closed preview that lets the sidebar return.
  await sidebar.waitFor();

  await openPreview();
  await preview.getByText("Linked from").click();
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await preview.getByRole("button", { name: "Two days on Pico" }).click();
  await preview.waitFor({ state: "detached" });
  expect(pageErrors).toEqual([]);
});
