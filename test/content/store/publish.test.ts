/*
 * Checks what becomes of a change when the file system refuses its file. If a plain file stands
 * where a folder is needed, the call fails and can be repeated later; if a rename fails, the
 * change is kept all the same.
 */
import { renameSync, rmSync } from "node:fs";
import { createPage, createStore } from "@test/support/content-store";
import { expect, test, vi } from "vitest";

// With spy the functions of node:fs keep working as usual and can be overridden one call at a
// time.
vi.mock("node:fs", { spy: true });

test("what the folder takes no file for is not done, and can be done once it does", () => {
  const { store, run, refuses, editOutside, path, page, file } = createStore();
  const create = () => run(createPage("a", { body: "typed" }));
  const take = () => store.ingest("offer", "offer.txt", Buffer.from("offer"), "asset", null);
  // Each stands where a folder has to be made.
  for (const blocked of ["pages/a", "inbox"]) editOutside(blocked, "");
  refuses("ENOTDIR", create);
  refuses("ENOTDIR", take);

  for (const blocked of ["pages/a", "inbox"]) rmSync(path(blocked));
  // The id a is still free and the page starts at revision 1, so the refused attempt left no page
  // behind.
  create();
  take();
  expect(page("a")).toMatchObject({ revision: 1, fileState: "ready" });
  expect(file("pages/a/page.json")).toContain("typed");
  expect(store.snapshot().items).toMatchObject([{ fileState: "ready" }]);
});

test("a change is made also while another program holds the file that goes with it", () => {
  const { run, clock, page, file } = createStore();
  // Fails a single rename; the next one goes through again.
  const holdFile = () =>
    vi.mocked(renameSync).mockImplementationOnce(() => {
      throw new Error("EBUSY");
    });
  holdFile();
  run(createPage("a"));
  expect(page("a")).toMatchObject({ revision: 1, fileState: "missing" });

  run(createPage("b"));
  // The file was not touched since.
  clock.now = Date.now() + 1_000;
  // Unlike a, page b already has a file, and the failed rename must not leave it with the old
  // text.
  holdFile();
  run({
    type: "save-page",
    id: "b",
    expectedRevision: 1,
    title: "b",
    body: "typed",
    document: null,
    blocks: [],
  });
  expect(page("b")).toMatchObject({ revision: 2, fileState: "ready" });
  expect(file("pages/b/page.json")).toContain("typed");
});
