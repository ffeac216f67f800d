// @vitest-environment happy-dom

import { draftKey, readDraft, writeDraft } from "@renderer/content/drafts";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { ContentLibraryPanel } from "@renderer/pages/library/content-library-panel";
import { type LibrarySearch, libraryRows } from "@renderer/pages/library/library-rows";
import { PageCaptureDialog } from "@renderer/pages/library/page-capture-dialog";
import { useAppStore } from "@renderer/store/app-store";
import type { LibraryEntry } from "@shared/content/types";
import { contentItem, contentPage } from "@test/support/content";
import { createPage } from "@test/support/content-store";
import { renderWithTexts } from "@test/support/render";
import { fireEvent, screen, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { contentBridge } from "./show-content";

/**
 * One id serves as name and as content workspace too, so a test can tell the stores apart by a
 * single word. Fields given by the caller win over the defaults.
 */
const store = (id: string, fields: Partial<LibraryEntry>): LibraryEntry => ({
  id,
  name: id,
  personal: false,
  contentWorkspaceId: id,
  status: "ready",
  pages: [],
  files: [],
  ...fields,
});

/**
 * The updatedAt values run from 5 to 1 across both stores, so the expected order, newest first,
 * shows that rows of different workspaces are mixed. "under old" lies in the trash because of
 * "old", and only the root itself is listed there.
 */
const STORES = [
  store("office", {
    pages: [
      contentPage("brief", { updatedAt: 5, tags: ["island", "sea"], isPrompt: true }),
      contentPage("plan", { updatedAt: 1, isTemplate: true }),
      contentPage("old", { trashRootId: "old" }),
      contentPage("under old", { trashRootId: "old" }),
    ],
    files: [
      contentItem("sea.pdf", { updatedAt: 4, category: "quote" }),
      contentItem("filed.pdf", { updatedAt: 2, state: "placed" }),
      contentItem("gone.pdf", { trashed: true }),
    ],
  }),
  store("home", { pages: [contentPage("list", { updatedAt: 3 })] }),
];

// The category narrows the unfiled rows but is ignored for all content: "contract" leaves nothing
// in the first case and both PDFs in the second. Every word of a query must be found, in any case
// of letters and in tags too, so "brief ISLAND" finds the page by its tag and "sea" finds a page
// and a file.
test.each<[Partial<LibrarySearch>, string[]]>([
  [{}, ["brief", "sea.pdf", "list", "filed.pdf", "plan"]],
  [{ pagesOnly: true }, ["brief", "list", "plan"]],
  [{ filter: "pages" }, ["brief", "list", "plan"]],
  [{ filter: "files" }, ["sea.pdf", "filed.pdf"]],
  [{ filter: "prompts" }, ["brief"]],
  [{ filter: "templates" }, ["plan"]],
  [{ filter: "unfiled" }, ["sea.pdf"]],
  [{ filter: "unfiled", category: "contract" }, []],
  [{ category: "contract", query: "PDF" }, ["sea.pdf", "filed.pdf"]],
  [{ filter: "trash" }, ["old", "gone.pdf"]],
  [{ query: "brief ISLAND" }, ["brief"]],
  [{ query: "sea" }, ["brief", "sea.pdf"]],
])("%o finds %j", (search, expected) => {
  // The neutral search, over which each case lays its own fields.
  const all = { filter: "all", query: "", category: "", pagesOnly: false } as const;
  const rows = libraryRows(STORES, new Map(), { ...all, ...search });
  expect(rows.map(({ content }) => content.id)).toEqual(expected);
});

/**
 * Waits for the title, then opens the menu of the list row around it. A title that stands twice on
 * the screen would make the lookup fail.
 */
async function useMenu(title: string, entry: string) {
  fireEvent.contextMenu((await screen.findByText(title)).closest("li")!);
  fireEvent.click(screen.getByRole("menuitem", { name: entry }));
}

test("a page goes to the trash with all under it, and its draft goes on after it came back", async () => {
  const { run, page, bridge, store: content, notice } = contentBridge();
  run(createPage("trip", { title: "Azores" }));
  run(createPage("days", { parentId: "trip" }));
  run(createPage("costs", { parentId: "trip" }));
  run(createPage("hotels", { parentId: "days" }));
  // "costs" is already in the trash on its own account. Moving "trip" thus affects three pages,
  // "trip", "days" and "hotels", which is the number that the question must give.
  run({ type: "trash-page", id: "costs", expectedPages: [{ id: "costs", revision: 1 }] });
  const keyOf = (id: string) => draftKey(content.snapshot(), id);
  // The draft of "trip" rests on the page's current revision, that of "days" on revision 0, which
  // is already out of date. The two must fare differently when the pages come back.
  writeDraft(keyOf("trip"), { ...page("trip"), body: "Not saved yet" });
  writeDraft(keyOf("days"), { ...page("days"), revision: 0 });
  const ask = vi.fn(async (_question: { message: string }) => true);
  renderWithTexts(<ContentLibraryPanel />);
  // Answers every question with yes and keeps its text, so no dialog has to be clicked.
  useAppStore.setState({ requestConfirm: ask });

  await screen.findByText("Azores");
  const { blocks } = page("trip");
  // Saves revision 2 without giving notice, so the panel still goes by revision 1. Moving the page
  // must then end in a conflict before the user is asked anything.
  run({ type: "save-page", id: "trip", expectedRevision: 1, title: "Azores", body: "", blocks });
  await useMenu("Azores", "Move to trash");
  await screen.findByText("Could not complete this action (conflict).");
  expect(ask).not.toHaveBeenCalled();

  // Written again on top of revision 2. With the notice that follows, draft, panel and store
  // agree, and the second try can succeed.
  writeDraft(keyOf("trip"), { ...page("trip"), body: "Not saved yet" });
  await notice();
  await useMenu("Azores", "Move to trash");
  await waitFor(() => expect(page("hotels").trashRootId).toBe("trip"));
  expect(ask.mock.calls[0]![0].message).toContain("This affects 3 pages.");

  fireEvent.change(screen.getByLabelText("Content type"), { target: { value: "trash" } });
  await useMenu("Azores", "Restore page");
  // Revision 4 is the sum of the steps: 1 when created, 2 when saved, 3 in the trash, 4 when
  // restored.
  await waitFor(() => expect(page("trip")).toMatchObject({ revision: 4, trashRootId: null }));
  // The draft was current when the page left, so it moves along to revision 4 with its text. The
  // one for "days" was not, and it keeps revision 0 so that its conflict isn't hidden.
  await waitFor(() => expect(readDraft(keyOf("trip"))).toMatchObject({ revision: 4, body: "Not saved yet" }));
  expect(readDraft(keyOf("days"))?.revision).toBe(0);
  // One command for the trash and one for the return. The changes made through run don't pass this
  // mock, and the try that ended in a conflict sent none.
  expect(bridge.command).toHaveBeenCalledTimes(2);
});

test("a captured text is saved once, however often the answer gets lost", async () => {
  const { bridge, store: content } = contentBridge();
  // The fenced lines must be saved exactly as they are, whereas the two lines of prose before them
  // get two blanks at the break.
  const code = "\n\n```\nHorta 9:00\nPico 9:30\n```\n";
  useAppStore.getState().startNoteFromText(`Take the early ferry.\nBring a coat.${code}`, "elsewhere");
  renderWithTexts(<PageCaptureDialog />);
  const save = await screen.findByRole<HTMLButtonElement>("button", { name: "Save as page" });
  fireEvent.change(screen.getByLabelText("Page title"), { target: { value: "Ferries" } });
  await screen.findByRole("option", { name: "Choose a destination…" });
  // Without a destination the text can't be saved, even though the title is filled in.
  expect(save.disabled).toBe(true);
  // Escape brings up a question instead of dropping the text, and "Keep editing" leads back to the
  // same form.
  fireEvent.keyDown(document.body, { key: "Escape" });
  fireEvent.click(await screen.findByRole("button", { name: "Keep editing" }));
  fireEvent.change(screen.getByLabelText("Save in workspace"), { target: { value: "w" } });

  const command = bridge.command.getMockImplementation()!;
  // Carries the command out and then fails, so the page exists although the dialog is told of an
  // error. Later calls use the normal implementation again.
  bridge.command.mockImplementationOnce(async (...args) => {
    await command(...args);
    throw new Error("The connection broke");
  });
  fireEvent.submit(save.form!);
  await screen.findByRole("alert");
  // The second submit repeats a command that has already worked. The list below has one "Ferries",
  // so the repetition made no second page, and the dialog still ends as after a success.
  fireEvent.submit(save.form!);
  await waitFor(() => expect(useAppStore.getState().noteDraft).toBeNull());
  const titles = content.snapshot().pages.map(({ title, body }) => [title, body]);
  expect(titles).toEqual([
    ["Workspace", ""],
    // In Markdown, the blanks keep them two lines.
    ["Ferries", `Take the early ferry.  \nBring a coat.${code}`],
  ]);
  expect(useAppStore.getState().currentView).toBe("project");
});

test("a page from a template is asked for as the same one until it is there, or the template was corrected", async () => {
  const { run, page, bridge } = contentBridge();
  run(createPage("packing", { title: "Packing list", isTemplate: true }));
  const lost = { ok: false, error: "offline" };
  const made = { ok: true, value: { workspaceId: "w", pageId: "new" } };
  // The first call gets the lost answer whatever it asks for. After that, the revision sent must
  // be the template's current one, or the answer is a conflict.
  const fromTemplate = vi
    .fn(async (_id: string, _page: string, revision: number) =>
      revision === page("packing").revision ? made : { ok: false, error: "conflict" },
    )
    .mockResolvedValueOnce(lost);
  Object.assign(bridge, { fromTemplate });
  renderWithTexts(<ContentLibraryPanel />);
  await useMenu("Packing list", "Create from template…");
  const create = screen.getByRole<HTMLButtonElement>("button", { name: "Create page" });
  fireEvent.submit(create.form!);
  await screen.findAllByText("Could not complete this action (offline).");
  const { blocks } = page("packing");
  // Raises the template to revision 2 while the dialog still holds 1, so the next submit is
  // refused.
  run({ type: "save-page", id: "packing", expectedRevision: 1, title: "Packing list", body: "Hat", blocks });
  fireEvent.submit(create.form!);
  // The dialog has to show the new revision before the third submit, which would otherwise repeat
  // the outdated request.
  await screen.findByText("Create a new page from Packing list, revision 2.");
  fireEvent.submit(create.form!);
  await waitFor(() =>
    expect(useContentNavigation.getState().target).toMatchObject({
      workspaceId: "w",
      workspaceName: "Harbour",
      pageId: "new",
    }),
  );
  // The last argument, a string made on the panel's side, is the same in all three calls, so a
  // repeated request can be recognised. The third differs from the first only at index 2, where
  // revision 2 replaces 1.
  const [first, second, third] = fromTemplate.mock.calls;
  expect(first).toEqual(["w", "packing", 1, "w", expect.any(String)]);
  expect(second).toEqual(first);
  expect(third).toEqual(first!.with(2, 2));
});

test("a note that found no workspace is moved to the one that the user chooses", async () => {
  const { bridge } = contentBridge();
  // The scope "gone" matches none of the stores below, so the user has to say where the note
  // belongs.
  const pending = [{ id: "n", title: "Old note", scope: "gone", error: "missing" }];
  const migration = { imported: 2, pending, error: null };
  const unavailable = store("lost", { status: "unavailable", error: "path" });
  const library = { migration, workspaces: [...STORES, unavailable] };
  bridge.library.mockResolvedValue({ ok: true, value: library });
  const migrate = vi.fn(async () => ({ ok: true, value: library }));
  Object.assign(bridge, { migrate });
  renderWithTexts(<ContentLibraryPanel />);
  await screen.findByText("lost is unavailable. Its content has not been moved.");
  const choice = screen.getByLabelText<HTMLSelectElement>("Save in workspace");
  // The unavailable store is named in a message but can't be chosen, as a note couldn't be put
  // there now.
  expect(Array.from(choice.options, ({ text }) => text)).toEqual(["Choose a destination…", "office", "home"]);
  fireEvent.change(choice, { target: { value: "home" } });
  await waitFor(() => expect(migrate).toHaveBeenCalledWith("n", "home"));
});
