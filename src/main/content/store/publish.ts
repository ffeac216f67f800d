import { rmSync } from "node:fs";
import type { ContentSnapshot } from "@shared/content/types";
import { modelFile } from "./model-files";
import type { StoreContext } from "./store-context";
import { type PlainFile, placeStoreFile, stageStoreFile } from "./store-files";
import { transaction } from "./transaction";

/**
 * A transaction whose `mutate` answers the plain files that go with the change. They are written beside their places
 * before the commit: where the folder takes no file, nothing changes, and the user can do it again once it does. Answers
 * the paths of those that have their places.
 */
export function publish(
  store: StoreContext,
  kind: string,
  mutate: (state: ContentSnapshot) => PlainFile[],
): string[] {
  const staged: { path: string; expected: string | null; waiting: string }[] = [];
  try {
    transaction(store, kind, (state) => {
      const files = mutate(state);
      if (files.length > 0) files.push(...modelFile(store));
      for (const { path, bytes, expected } of files) {
        staged.push({ path, expected, waiting: stageStoreFile(store, path, bytes) });
      }
    });
  } catch (error) {
    for (const { waiting } of staged) rmSync(waiting, { force: true });
    throw error;
  }
  const placed: string[] = [];
  for (const { path, expected, waiting } of staged) {
    try {
      if (placeStoreFile(store, path, waiting, expected)) placed.push(path);
    } catch {
      // The change is made, though another program may hold the file. The next scan writes it or marks what lacks it.
    }
  }
  return placed;
}
