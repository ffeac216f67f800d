import { readFileSync } from "node:fs";
import { join } from "node:path";
import { openChat } from "@test/window/composer/open-chat";
import type { Page } from "playwright-core";

/** The files beside the chat, with the technical details and the tree that are shown for it. */
export async function showFiles(page: Page, project: string) {
  const button = (name: string) => page.getByRole("button", { name, exact: true });
  await button("Technical details").click();
  await button("File tree").click();
  await page.getByRole("tree").waitFor();
  const preview = page.getByRole("region", { name: "Editor" });
  const row = (name: string) =>
    page.getByRole("treeitem").filter({ has: page.getByText(name, { exact: true }) });

  return {
    preview,
    row,
    editor: preview.getByRole("textbox").first(),
    question: page.getByRole("alertdialog"),
    onDisk: (path: string) => readFileSync(join(project, path), "utf8"),
    async open(name: string) {
      await row(name).click();
      await page.getByRole("heading", { name }).waitFor();
    },
  };
}

/** The window on a project, with the file tree beside the chat. */
export async function openFiles(
  project: string,
  settings?: Record<string, unknown>,
  env?: NodeJS.ProcessEnv,
) {
  const chat = await openChat({ project, settings, env });
  return { ...chat, ...(await showFiles(chat.page, project)) };
}
