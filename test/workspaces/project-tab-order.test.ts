/*
 * Reads the stored project tab order from a stubbed localStorage and applies it to workspaces. A
 * repeated id keeps its first place, and a value that isn't a list of strings reads as no order.
 */
import {
  PROJECT_TAB_ORDER_STORAGE_KEY,
  projectTabs,
  readProjectTabOrder,
} from "@renderer/store/workspaces/project-tab-order";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { afterEach, expect, test, vi } from "vitest";

afterEach(() => void vi.unstubAllGlobals());

test.each([
  ['["b","a","b"]', ["b", "a"]],
  ['["a",1]', []],
  ["{", []],
  [null, []],
])("the stored order %s reads as %j", (stored, order) => {
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => (key === PROJECT_TAB_ORDER_STORAGE_KEY ? stored : "[]"),
  });
  expect(readProjectTabOrder()).toEqual(order);
});

test("workspaces the user never placed come last, oldest first", () => {
  const workspaces = [4, 3, 2, 1].map((createdAt) => ({ id: `w${createdAt}`, createdAt }) as WorkspaceRecord);
  // The id "gone" yields no tab, and the unplaced w1 and w3 follow by createdAt.
  expect(projectTabs(workspaces, ["gone", "w2", "w4"]).map(({ id }) => id)).toEqual(["w2", "w4", "w1", "w3"]);
});
