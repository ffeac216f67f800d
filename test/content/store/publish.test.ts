import { rmSync } from "node:fs";
import { createPage, createStore } from "@test/support/content-store";
import { expect, test } from "vitest";

test("what the folder takes no file for is not done, and can be done once it does", () => {
  const { store, run, refuses, editOutside, path, page, file } = createStore();
  const create = () => run(createPage("a", { body: "typed" }));
  const take = () => store.ingest("offer", "offer.txt", Buffer.from("offer"), "asset", null);
  // Each stands where a folder has to be made.
  for (const blocked of ["pages/a", "inbox"]) editOutside(blocked, "");
  refuses("ENOTDIR", create);
  refuses("ENOTDIR", take);

  for (const blocked of ["pages/a", "inbox"]) rmSync(path(blocked));
  create();
  take();
  expect(page("a")).toMatchObject({ revision: 1, fileState: "ready" });
  expect(file("pages/a/page.json")).toContain("typed");
  expect(store.snapshot().items).toMatchObject([{ fileState: "ready" }]);
});
