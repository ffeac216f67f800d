/*
 * Checks the commands that create, save, bind, move, trash and restore pages, and what they leave
 * on disk and in the history. Commands go through run, and refused ones are matched by their error
 * code. A page's revision rises by one with a change, so a test must count the earlier changes to
 * know which number the next command has to name. Markdown notes are put into the store by hand,
 * because the create command is not used for that format here.
 */
import { existsSync } from "node:fs";
import { pageBytes, pagePath } from "@main/content/store/page-files";
import { retain } from "@main/content/store/revisions";
import { writeStoreFile } from "@main/content/store/store-files";
import { transaction } from "@main/content/store/transaction";
import { savePageCommand } from "@renderer/content/working-page";
import type { CommandOf, ContentCommand } from "@shared/content/content-command";
import { textMark } from "@shared/content/text-mark";
import { contentPage } from "@test/support/content";
import { createPage, createStore } from "@test/support/content-store";
import { recordReference } from "@test/support/records/records";
import { expect, test } from "vitest";

/**
 * The title defaults to the id, and tags or a document are not mentioned at all, so tests can see
 * what a save leaves untouched.
 */
const savePage = (id: string, expectedRevision: number, title = id): CommandOf<"save-page"> => ({
  type: "save-page",
  id,
  expectedRevision,
  title,
  body: "text",
  blocks: ["brief"],
});

test("a page sent twice is made once, and another one under its id is refused", () => {
  const { run, refuses, page, file } = createStore();
  const first = run(createPage("a", { title: " A " }));
  expect(page("a")).toMatchObject({ title: "A", revision: 1, fileState: "ready" });
  expect(JSON.parse(file("pages/a/page.json"))).toMatchObject({ id: "a", title: "A" });

  // The repetition is recognised from the command as it was sent, with the untrimmed title, and
  // gets the first answer back. A different title under the same id is a conflict.
  expect(run(createPage("a", { title: " A " }))).toEqual(first);
  refuses("conflict", () => run(createPage("a", { title: "B" })));
});

test("what a new page needs is checked", () => {
  const { store, run, refuses } = createStore("travel");
  run(createPage("trashed"));
  run({ type: "trash-page", id: "trashed", expectedPages: [{ id: "trashed", revision: 1 }] });
  const { bookings } = run({
    type: "save-booking",
    id: null,
    expectedRevision: 0,
    name: "Hotel",
    date: "2026-02-28",
    status: "planned",
  });
  // Pages and bookings share one space of ids, so a page cannot take the id of a booking.
  refuses("conflict", () => run(createPage(String(bookings[0]?.id))));
  refuses("invalid", () => run(createPage("a", { parentId: "trashed" })));
  refuses("invalid", () => run(createPage("a", { queryViews: [{ id: "nothing" }] })));
  run(createPage("bound", { recordBinding: recordReference("client", "1") }));
  // A record can be bound to one page at a time, and the page "bound" already has this one.
  refuses("conflict", () => run(createPage("a", { recordBinding: recordReference("client", "1") })));
  // Fills the state directly up to 200 pages, the number at which one more page is refused.
  transaction(store, "fill", ({ pages }) => {
    while (pages.length < 200) pages.push(contentPage(`more-${pages.length}`));
  });
  store.tick();
  refuses("limit", () => run(createPage("a")));
});

test("another text under the revision that the user saw, as on another branch, is not replaced", () => {
  const { run, refuses, page } = createStore();
  run(createPage("a", { title: " A ", body: "ours" }));
  const [ours, theirs] = [page("a"), { ...page("a"), body: "theirs" }].map(textMark);
  // Revision 1 is the current one, so the number alone would let this save through. It is the mark
  // of the other body that stops it.
  refuses("conflict", () => run({ ...savePage("a", 1), expectedText: theirs }));
  // No place changes it.
  run(createPage("b"));
  run({ type: "move-page", id: "a", expectedRevision: 1, parentId: "b", beforeId: null });
  run({ type: "trash-page", id: "a", expectedPages: [{ id: "a", revision: 2 }] });
  run({ type: "restore-page", id: "a", expectedPages: [{ id: "a", revision: 3 }] });
  // Moving, trashing and restoring raised the revision from 1 to 4, yet the mark taken at revision
  // 1 still fits, because it covers the text and not the place of the page.
  run({ ...savePage("a", 4), expectedText: ours });
  expect(page("a")).toMatchObject({ revision: 5, body: "text" });
});

test("whoever writes on while a page is being saved knows its text, whatever kind of page it is", () => {
  const { store, run, page } = createStore("travel");
  run(createPage("bound", { recordBinding: recordReference("client", "1") }));
  const note = contentPage("note", { format: "markdown", body: "# Old" });
  // The page in the state, its kept revision 1 and the file on disk must come from the same bytes.
  // If they disagreed, the store would have a note whose file does not match its revision.
  transaction(store, "note", (state) => {
    state.pages.push(note);
    retain(store, note.id, 1, pageBytes(note), "user", "markdown");
  });
  writeStoreFile(store, pagePath([note], "note"), pageBytes(note), null);
  for (const saved of store.snapshot().pages) {
    // The title starts with a space and has 201 characters, a form that saving might change. The
    // mark of what was written must still equal the mark of what is stored, or the writer would
    // take the own save for somebody else's text.
    const written = { ...saved, title: ` ${"x".repeat(200)}`, body: "mine", baseText: textMark(saved) };
    run(savePageCommand(written));
    // The id stands on both sides so that a failure names the page it belongs to.
    expect([saved.id, textMark(page(saved.id))]).toEqual([saved.id, textMark(written)]);
  }
});

test("only the revision that the user saw is replaced, and a record names its page", () => {
  const { run, refuses, page, store, clock } = createStore();
  run(createPage("a", { tags: ["kept"] }));
  // Moves the clock on, so that updatedAt below can only match if a later change set it.
  clock.now += 5;
  run({ type: "bind-record", id: "a", expectedRevision: 1, reference: recordReference("client", "1") });
  run(savePage("a", 2, "Other"));
  // Once a record is bound, the title sent with a save is ignored: "Other" does not replace "a",
  // while the body does change. Tags that the save does not mention stay.
  expect(page("a")).toMatchObject({ title: "a", body: "text", tags: ["kept"], revision: 3 });
  expect(page("a").updatedAt).toBe(clock.now);
  refuses("conflict", () => run(savePage("a", 2)));
  expect(store.history("a").map(({ revision }) => revision)).toEqual([3, 2, 1]);
  // Binding made revision 2 and did not rewrite revision 1, which still reads as unbound.
  expect(JSON.parse(store.read("a", 1).body ?? "")).toMatchObject({ recordBinding: null });
});

test("a file edited outside keeps its bytes, and its page waits for the user", () => {
  const { run, refuses, page, file, editOutside } = createStore();
  run(createPage("a"));
  editOutside("pages/a/page.json", "mine");
  expect(() => run(savePage("a", 1))).toThrow("conflict");
  // The refused save does not raise the revision. The trash command after it names that same
  // revision 1 and is refused too, since the file still differs.
  expect(page("a")).toMatchObject({ fileState: "conflict", revision: 1 });
  refuses("conflict", () => run({ type: "trash-page", id: "a", expectedPages: [{ id: "a", revision: 1 }] }));
  expect(file("pages/a/page.json")).toBe("mine");
});

test("a Markdown note saved in the editor becomes a block page beside its old file", () => {
  const { store, run, page, file } = createStore();
  const note = contentPage("note", { format: "markdown", body: "# Old" });
  transaction(store, "note", (state) => {
    state.pages.push(note);
    retain(store, note.id, 1, pageBytes(note), "user", "markdown");
  });
  writeStoreFile(store, pagePath([note], "note"), pageBytes(note), null);
  run(savePage("note", 1));
  // Saving changes the format and writes a new page.json. The old body.md keeps its bytes, and
  // revision 1 can still be read as Markdown.
  expect(page("note")).toMatchObject({ format: "page-json", fileState: "ready" });
  expect(JSON.parse(file("pages/note/page.json")).body).toBe("text");
  expect(file("documents/note/note/body.md")).toBe("# Old");
  expect(store.read("note", 1)).toMatchObject({ format: "markdown", body: "# Old" });
});

test("a page moves before a sibling, or to the end, but never under itself", () => {
  const { run, refuses, page, store } = createStore();
  for (const id of ["a", "b", "c"]) run(createPage(id));
  run(createPage("inner", { parentId: "a" }));
  // Reads the revision at the moment of the call, so no move here is stale and the refusals below
  // are about the place alone.
  const move = (id: string, parentId: string | null, beforeId: string | null): ContentCommand => ({
    type: "move-page",
    id,
    parentId,
    beforeId,
    expectedRevision: page(id).revision,
  });
  const order = () => store.snapshot().pages.map(({ id }) => id);
  run(move("c", null, "a"));
  expect(order()).toEqual(["home", "c", "a", "b", "inner"]);
  // Without a page to go before, the moved page lands at the end of the whole flat list, after
  // "inner", and not right behind its new parent.
  run(move("c", "a", null));
  expect(order()).toEqual(["home", "a", "b", "inner", "c"]);
  expect(page("c").parentId).toBe("a");
  // "inner" lies under "a", so this move would close a ring.
  refuses("invalid", () => run(move("a", "inner", null)));
  // "inner" is not at the top level, so it cannot mark a place among the top pages.
  refuses("invalid", () => run(move("b", null, "inner")));
});

test("a page goes to the trash with all below it, and comes back to the top when its parent stays there", () => {
  const { run, refuses, page, store, path } = createStore();
  run(createPage("top"));
  run(createPage("a", { parentId: "top" }));
  run(createPage("b", { parentId: "a" }));
  const pages = (...ids: string[]) => ids.map((id) => ({ id, revision: page(id).revision }));

  // The list must name the whole subtree. Leaving out "b" is a conflict, because the user would
  // trash a page that they were not told about.
  refuses("conflict", () => run({ type: "trash-page", id: "a", expectedPages: pages("a") }));
  const { revision } = store.snapshot();
  run({ type: "trash-page", id: "a", expectedPages: pages("b", "a") });
  // Both pages go in one change of the store, whatever order they are listed in, and both carry
  // the id of the page that was trashed as their root. Their files stay where they are.
  expect(store.snapshot().revision).toBe(revision + 1);
  expect([page("a"), page("b")].map(({ trashRootId }) => trashRootId)).toEqual(["a", "a"]);
  expect(existsSync(path("pages/b/page.json"))).toBe(true);
  // Trashing made revision 2, so the save is refused for being in the trash and not for its
  // number.
  refuses("invalid", () => run(savePage("a", 2)));
  // "b" went along with "a" and is no root of its own, so it cannot come back alone.
  refuses("conflict", () => run({ type: "restore-page", id: "b", expectedPages: pages("b") }));

  // "a" and "b" are already in the trash, so "top" is trashed with just itself in the list.
  run({ type: "trash-page", id: "top", expectedPages: pages("top") });
  run({ type: "restore-page", id: "a", expectedPages: pages("a", "b") });
  // "a" comes back while "top" stays trashed, so it loses its parent and moves to the top level.
  // "b" keeps "a" as its parent.
  expect(page("a")).toMatchObject({ trashRootId: null, parentId: null });
  expect(page("b")).toMatchObject({ trashRootId: null, parentId: "a" });
  expect(page("top").trashRootId).toBe("top");
});
