/*
 * Checks three helpers that walk a flat list of pages by its parent ids: up from a page, over the
 * branches to open at first, and down from a page.
 */
import { initialPageExpansion, pageAncestors, pageBranch } from "@renderer/pages/board/page-tree";
import { contentPage } from "@test/support/content";
import { expect, test } from "vitest";

const trashed = { trashRootId: "gone" };
const pages = [
  contentPage("trips"),
  contentPage("azores", { parentId: "trips" }),
  contentPage("pico", { parentId: "azores" }),
  contentPage("gone", { parentId: "trips", ...trashed }),
  contentPage("under-gone", { parentId: "gone", ...trashed }),
  contentPage("loop-a", { parentId: "loop-b" }),
  contentPage("loop-b", { parentId: "loop-a" }),
];

test("the way up ends at the top, in the trash, and where a chain runs in a circle", () => {
  expect(pageAncestors(pages, "pico")).toEqual(["azores", "trips"]);
  expect(pageAncestors(pages, "under-gone")).toEqual([]);
  // The walk stops before it comes back to the page it began from.
  expect(pageAncestors(pages, "loop-a")).toEqual(["loop-b"]);
});

test("branches that were open are open again if they still have pages", () => {
  // "pico" has no pages under it, "gone" is in the trash, and 7 is no page id, so one of the four
  // stays.
  expect([...initialPageExpansion(pages, "trips", ["azores", "pico", "gone", 7])]).toEqual(["azores"]);
  expect([...initialPageExpansion(pages, "pico", "damaged")]).toEqual(["azores", "trips"]);
});

test("a page goes to the trash with all under it that isn't there yet", () => {
  expect(pageBranch(pages, "trips").map(({ id }) => id)).toEqual(["trips", "azores", "pico"]);
});
