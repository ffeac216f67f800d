/*
 * Compares a workspace of 900 pages with one of nine, to show that the common steps do not slow
 * down as a notebook grows. Both are written to disk through the content store before an app is
 * started on each. A visit goes through the files, a preview, the pages and a save, and adds one
 * time to each of four lists. The medians of the large notebook may be at most twice those of the
 * small one.
 */
import { pageBytes, publishPage } from "@main/content/store/page-files";
import { retain } from "@main/content/store/revisions";
import { transaction } from "@main/content/store/transaction";
import { WorkspaceContentService } from "@main/content/store/workspace-content-service";
import { launchApp } from "@test/support/app";
import { contentPage } from "@test/support/content";
import { tempDir } from "@test/support/sandbox";
import { pagesOf } from "@test/window/pages/open-pages";
import { expect, it } from "vitest";
import { median, millisecondsOf } from "./timing";

const ROUNDS = 9;
const SMALL = 9;
const LARGE = 900;
const PAGES_IN_BRANCH = 30;

/** A page of about 20 KB. */
function writtenPage(index: number) {
  const lines = Array.from(
    { length: 40 },
    (_, line) => `${line}: ${"the hotel confirms the room ".repeat(7)}`,
  );
  const document = lines.map((text, line) => ({
    id: `line-${line}`,
    type: "paragraph" as const,
    props: {},
    content: [{ type: "text" as const, text, styles: {} }],
    children: [],
  }));
  // The first page of every 30 is the parent of the 29 after it: page 65 has place 5 and goes
  // under page-60, while page 60 has place 0 and no parent. A parent thus comes before its
  // children.
  const place = index % PAGES_IN_BRANCH;
  const parentId = place ? `page-${index - place}` : null;
  return contentPage(`page-${index}`, { parentId, body: lines.join("\n\n"), document, blocks: [] });
}

/** A workspace with a file and as many pages. */
function notebookFolder(count: number): string {
  const folder = tempDir(`notebook-${count}`);
  const store = new WorkspaceContentService("bench", folder);
  store.command({ type: "initialize", starter: "blank" });
  store.ingest("file", "offer.txt", Buffer.from("The room is confirmed."), "asset", null);
  const pages = Array.from({ length: count - 1 }, (_, index) => writtenPage(index));
  // All at once: one by one, they would take minutes.
  transaction(store, "fill", (state) => {
    for (const page of pages) retain(store, page.id, 1, pageBytes(page), "user");
    state.pages.push(...pages);
  });
  // Published only when the state holds all the pages.
  for (const page of pages) publishPage(store, null, page);
  // The app opens this folder next, so the store is closed before the folder is handed over.
  store.close();
  return folder;
}

async function openNotebook(count: number) {
  const pages = pagesOf(
    await launchApp({ workspace: notebookFolder(count), display: true, ignoreNetwork: true }),
  );
  const { page, editor, button } = pages;
  const section = (name: string) => page.locator("[data-sidebar]").getByRole("button", { name, exact: true });
  // Sought among all 900 pages, it would take the test longer than the user's hand.
  const save = page.locator("main").getByRole("button", { name: "Save page", exact: true });
  const file = button("offer.txt");
  const preview = page.getByRole("dialog", { name: "offer.txt" });
  /** Looks at every frame. */
  const says = (text: string) =>
    page.waitForFunction((text) => document.querySelector("main")?.textContent.includes(text), text);
  const times = {
    Pages: [] as number[],
    Files: [] as number[],
    "a file": [] as number[],
    "a save": [] as number[],
  };

  // The pause lets the work of the step before die down and is not timed. The time runs from the
  // start of the action until `shown` is fulfilled, so the wait for the result counts with the
  // click.
  async function measure(
    name: keyof typeof times,
    act: () => Promise<unknown>,
    shown: () => Promise<unknown>,
  ) {
    await page.waitForTimeout(700);
    times[name].push(await millisecondsOf(() => act().then(shown)));
  }

  return {
    times,
    // The order matters: Files comes first, so that Pages is opened from another view in every
    // round, and the page then on the screen is the one that is edited and saved.
    async visit() {
      await measure(
        "Files",
        () => section("Files").click(),
        () => file.waitFor(),
      );
      await measure(
        "a file",
        () => file.click(),
        () => preview.getByText("The room is confirmed.").waitFor(),
      );
      // Closes the preview, which would otherwise lie over the sidebar for the next click.
      await page.keyboard.press("Escape");
      await measure(
        "Pages",
        () => section("Pages").click(),
        () => editor.waitFor(),
      );
      await editor.click();
      await page.keyboard.type("Ask. ");
      // The edit must have been noticed before the save is timed. It also keeps the message of an
      // earlier save from passing for the new one.
      await says("Unsaved changes");
      await measure(
        "a save",
        () => save.click(),
        () => says("Saved in this workspace"),
      );
    },
  };
}

it("a notebook of 900 pages is nearly as quick as one of nine", async () => {
  const [small, large] = [await openNotebook(SMALL), await openNotebook(LARGE)];
  // Alternately, so that both meet the same moments of a busy machine.
  for (let round = 0; round < ROUNDS; round++) for (const notebook of [small, large]) await notebook.visit();
  const names = Object.keys(small.times) as (keyof typeof small.times)[];
  for (const name of names) {
    const [smallMs, largeMs] = [median(small.times[name]), median(large.times[name])];
    console.info(`${name} among 900 pages: ${largeMs.toFixed(0)} ms, among nine ${smallMs.toFixed(0)} ms`);
    // Soft, so that one slow step does not hide the figures of the others.
    expect.soft(largeMs, name).toBeLessThanOrEqual(2 * smallMs);
  }
});
