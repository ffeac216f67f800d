/*
 * Takes a new travel store through its first change, a look that finds nothing to do and a page
 * save without an id, while the revision goes from 1 to 2.
 */
import { WorkspaceContentService } from "@main/content/store/workspace-content-service";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

test("works", () => {
  const folder = tempDir();
  const store = new WorkspaceContentService("w", folder);
  const snapshot = store.command({ type: "initialize", starter: "travel" });
  console.log(JSON.stringify(snapshot).slice(0, 600));
  expect(snapshot.revision).toBe(1);
  expect(store.tick()).toBe(false);
  const { revision } = store.command({
    type: "save-page",
    expectedRevision: 1,
    title: "Home",
    body: "x",
    blocks: [],
  });
  expect(revision).toBe(2);
});
