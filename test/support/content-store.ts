/*
 * Gives a test a real content store in a temporary folder, together with the means to act on it
 * from both sides. `run` sends commands through the service, while `file` and `editOutside` go
 * straight to the disk as another program would. `createPage` builds a command to pass to `run`.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { WorkspaceContentService } from "@main/content/store/workspace-content-service";
import type { ContentCommand } from "@shared/content/content-command";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { expect } from "vitest";
import { tempDir } from "./sandbox";

/** A new store on disk, with a clock that stands still until a test moves it. */
export function createStore(starter: ContentSnapshot["starter"] = "blank") {
  // An object, so that the store's callback sees it when a test assigns `clock.now`.
  const clock = { now: 1_700_000_000_000 };
  const store = new WorkspaceContentService("w", tempDir(), () => clock.now);
  store.command({ type: "initialize", starter });
  const path = (relative: string) => join(store.root, relative);

  return {
    store,
    clock,
    path,
    run: (command: ContentCommand) => store.command(command),
    page(id: string): ContentPage {
      const page = store.snapshot().pages.find((entry) => entry.id === id);
      if (!page) throw new Error(`no page ${id}`);
      return page;
    },
    /** What another program reads. */
    file: (relative: string) => readFileSync(path(relative), "utf8"),
    editOutside: (relative: string, text: string) => writeFileSync(path(relative), text),
    /** The refusal leaves the store as it was. */
    refuses(code: string, action: () => unknown) {
      // Taken before the action, since comparing the two snapshots is what shows that a refused
      // command changed nothing.
      const before = store.snapshot();
      expect(action).toThrow(expect.objectContaining({ code }));
      expect(store.snapshot()).toEqual(before);
    },
  };
}

/**
 * `fields` is spread last, so it wins over the defaults, even over the title taken from the id.
 */
export const createPage = (
  id: string,
  fields: Partial<Extract<ContentCommand, { type: "create-page" }>> = {},
): ContentCommand => ({
  type: "create-page",
  id,
  parentId: null,
  title: id,
  body: "",
  document: null,
  ...fields,
});
