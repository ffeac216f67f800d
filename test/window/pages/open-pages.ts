/*
 * Gives the page tests a common way to work with pages in a running app, through the window as a
 * user would and past it through the desktop interface. A test gets an app, wraps it with pagesOf
 * or lets openPages do both, and then uses the returned helpers, which don't depend on "this" and
 * can be taken apart freely.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import type { ContentCommand } from "@shared/content/content-command";
import { type App, type LaunchOptions, launchApp } from "@test/support/app";
import { tempDir } from "@test/support/sandbox";
import { expect } from "vitest";

/** The pages of the active workspace in the real window. */
export function pagesOf(app: App) {
  const { page } = app;
  // A string has to match the whole name, while for a regular expression the exact option has no
  // effect.
  const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
  const editor = page.getByRole("textbox", { name: "Page editor" });
  const titleField = page.getByRole("textbox", { name: "Page title" });

  /** As another window or program would, past the screen. */
  const storeCommand = (command: ContentCommand) =>
    page.evaluate(async (change) => {
      const workspace = await window.oruDesktop.workspace.getActive();
      return window.oruDesktop.content.command(workspace!.id, change);
    }, command);

  async function stored(title: string) {
    const reply = await page.evaluate(async () => {
      const workspace = await window.oruDesktop.workspace.getActive();
      return window.oruDesktop.content.get(workspace!.id);
    });
    // The title must match exactly, and the first of several pages with the same title is taken. A
    // failed reply ends in the same error as a missing page.
    const found = reply.ok ? reply.value.pages.find((each) => each.title === title) : undefined;
    if (!found) throw new Error(`no page "${title}"`);
    return found;
  }

  return {
    ...app,
    button,
    editor,
    storeCommand,
    stored,
    titleField,
    // Part of the text is enough, so "Saved to Morlex" also matches a line that goes on with a
    // workspace name.
    status: (text: string) => page.getByRole("status").filter({ hasText: text }).waitFor(),
    async openSection() {
      await page.locator("[data-sidebar]").getByRole("button", { name: "Pages", exact: true }).click();
    },
    /** A new page, with the cursor in its text. */
    async addPage(title: string) {
      await button("New page").first().click();
      // Waits for the new page's title to appear; filling the field sooner could rename the page
      // that was open before. Nothing is saved here.
      await expect.poll(() => titleField.inputValue()).toBe("Untitled page");
      await titleField.fill(title);
      await editor.click();
    },
  };
}

export type Pages = ReturnType<typeof pagesOf>;

/** A window with a store that was just set up. */
export async function openPages(options: LaunchOptions = {}): Promise<Pages & { folder: string }> {
  const folder = tempDir("harbour");
  // Options come last, so a caller can replace the folder or the display setting.
  const pages = pagesOf(await launchApp({ workspace: folder, display: true, ...options }));
  await pages.openSection();
  await pages.button(/^Start with a blank page/).click();
  await pages.editor.waitFor();
  return { ...pages, folder };
}

/**
 * The path is relative to the content folder inside the workspace, and a missing file throws.
 */
export const readStored = (folder: string, relative: string) =>
  readFileSync(join(folder, "workspace-content", relative), "utf8");
