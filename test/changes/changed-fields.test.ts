/*
 * Turns the two sides of a change into readable texts, and works out which groups of changes go
 * together when one is toggled. The rule behind the text cases is that a real change gives two
 * different texts, with more detail where the plain words agree, while a difference without
 * meaning, such as the order of an object's keys, gives no field at all.
 */
import { changedFields } from "@renderer/changes/readable";
import { toggleGroup } from "@renderer/changes/selection";
import type { ChangeGroup } from "@shared/changes/change-proposals";
import { expect, it, test } from "vitest";

const text = (words: string) => ({ type: "text", text: words, styles: {} });
const block = (words: string, children: object[] = [], props = {}) => ({
  id: words,
  type: "heading",
  props,
  content: [text(words)],
  children,
});

/** The cells of the one field that changed. */
function cells(before: unknown, after: unknown): string[] {
  const fields = changedFields({ before: { field: before }, after: { field: after } });
  return fields.flatMap((field) => [field.before, field.after]);
}

it("shows as text all that a change alters", () => {
  expect(cells(undefined, "new")).toEqual(["—", "new"]);
  expect(cells(false, 3)).toEqual(["false", "3"]);
  expect(cells(null, { title: "Okafor", recordId: "1" })).toEqual(["—", "Okafor"]);
  // Each level of children is indented by two spaces, so `Harbour`, two levels down, gets four.
  expect(
    cells([block("Faial")], [block("Faial", [block("Horta", [block("Harbour")])]), block("Pico")]),
  ).toEqual(["Faial", "Faial\n  Horta\n    Harbour\nPico"]);
  const link = (href: string) => [{ type: "link", href, content: [text("Pay")] }];
  expect(cells(link("https://a.example"), link("https://b.example"))).toEqual([
    "Pay (https://a.example)",
    "Pay (https://b.example)",
  ]);
});

it("names the pages that a page stands below", () => {
  const pageNames = { a: "Azores", b: "Azores", c: "Madeira" };
  const places = (before: string, after: string) =>
    changedFields({ before: { parentId: before }, after: { parentId: after }, pageNames })[0];
  expect(places("a", "c")).toMatchObject({ before: "Azores", after: "Madeira" });
  // `a` and `b` share the name `Azores`, so the id has to be told as well.
  expect(places("a", "b")).toMatchObject({ before: expect.stringContaining('"a"') });
});

it("never shows a change as two equal texts", () => {
  const [before, after] = cells({ title: "Okafor", recordId: "1" }, { title: "Okafor", recordId: "2" });
  expect([before, after]).toEqual([expect.stringContaining('"1"'), expect.stringContaining('"2"')]);

  // The words agree and only the level differs, so the cell shows the block's data; the unchanged
  // `Same` block is left out of it.
  const [, heading] = cells(
    [block("Same"), block("Faial")],
    [block("Same"), block("Faial", [], { level: 2 })],
  );
  expect(heading).toContain('"level": 2');
  expect(heading).not.toContain("Same");
});

it("leaves out what only looks changed, and keeps the order of the fields", () => {
  expect(cells(undefined, null)).toEqual([]);
  expect(cells({ a: 1, b: 2 }, { b: 2, a: 1 })).toEqual([]);
  const fields = changedFields({ before: { b: 1, a: 1 }, after: { c: 1, a: 2, b: 2 } });
  // The fields of `before` come in their own order, then those that only `after` has.
  expect(fields.map(({ key }) => key)).toEqual(["b", "a", "c"]);
});

test("a group is chosen with all that it requires, and left out with all that requires it", () => {
  const groups = [
    { id: "a", dependsOn: [] },
    { id: "b", dependsOn: ["a"] },
    { id: "c", dependsOn: ["b"] },
    { id: "d", dependsOn: [] },
  ] as unknown as ChangeGroup[];
  // `b` needs `a` and `c` needs `b`, so leaving out `a` takes both along, and choosing `c` brings
  // both back. The result follows the order of `groups`.
  expect(toggleGroup(groups, ["a", "b", "c", "d"], "a")).toEqual(["d"]);
  expect(toggleGroup(groups, ["d"], "c")).toEqual(["a", "b", "c", "d"]);
});
