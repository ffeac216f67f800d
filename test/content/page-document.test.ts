/*
 * Probes validPageDocument with a table of documents it accepts and a table of those it refuses.
 * Small builders make the parts, and several rows stand on the two sides of a limit: 1000 blocks
 * pass and 1001 don't, eight levels pass and nine don't. The answer is a plain boolean, so a
 * refused document that breaks two rules at once proves neither.
 */
import { validPageDocument } from "@shared/content/page-document";
import { expect, test } from "vitest";

/**
 * What is passed in more comes last, so it can replace a default or add a key that blocks don't
 * have, as the row with a sixth key does.
 */
const paragraph = (id: string, more: object = {}) => ({
  id,
  type: "paragraph",
  props: {},
  content: [],
  children: [],
  ...more,
});
const holding = (...content: unknown[]) => [paragraph("a", { content })];
const text = { type: "text", text: "Rome", styles: {} };
const link = (href: string) => ({ type: "link", href, content: [text] });

/**
 * The depth is part of the id, which keeps ids unique: nested(2) is d2 holding d1, and nested(0)
 * is an empty list.
 */
const nested = (depth: number): object[] =>
  depth === 0 ? [] : [paragraph(`d${depth}`, { children: nested(depth - 1) })];

const rows = (count: number, cells: number) =>
  Array.from({ length: count }, () => ({ cells: Array.from({ length: cells }, () => [text]) }));
const table = (more: object) => [
  paragraph("a", {
    type: "table",
    content: { type: "tableContent", columnWidths: [null, 80], rows: rows(1, 2), ...more },
  }),
];

const LOCAL = { authority: "workspace-content", workspaceId: "s", itemId: "p", targetKind: "page" };
const card = { ...LOCAL, blockId: "", revision: 0, label: "Guide", view: "card" };
/**
 * Spread into table, this replaces the default row of two cells with a row of one, so colspan
 * alone decides the width: 30 passes, 31 doesn't.
 */
const cell = (props: object) => ({ rows: [{ cells: [{ type: "tableCell", props, content: [text] }] }] });

test.each<[string, unknown]>([
  ["nothing at all", []],
  ["a thousand blocks", Array.from({ length: 1000 }, (_, index) => paragraph(`b${index}`))],
  ["eight levels", nested(8)],
  ["props of its type", [paragraph("a", { type: "heading", props: { level: 2, textColor: "red" } })]],
  ["every kind of inline item", holding(text, { type: "reference", props: card }, link("notes/rome.md"))],
  ["links of any letter case", holding(link("HTTPS://example.org"), link("MailTo:a@example.org"))],
  ["a table", table({ headerRows: 1, ...cell({ colspan: 30 }) })],
])("a document may hold %s", (_, document) => {
  expect(validPageDocument(document)).toBe(true);
});

const cyclic: unknown[] = [];
// The list contains a block whose children are the same list, so a walk without a limit would
// never end.
cyclic.push(paragraph("a", { children: cyclic }));
let bottomless: unknown = [];
for (let depth = 0; depth < 100_000; depth++) bottomless = [bottomless];

// "€" takes three bytes in UTF-8, so 333,334 of them make 1,000,002 bytes, though far fewer
// characters. The hidden key is put in as JSON text because JSON.parse creates a real property
// named __proto__, while an object literal would set the prototype. JSON.stringify throws on 1n,
// and this too has to come out as false, not as an error.
test.each<[string, unknown]>([
  ["a thousand and one blocks", Array.from({ length: 1001 }, (_, index) => paragraph(`b${index}`))],
  ["nine levels", nested(9)],
  ["one id in two branches", [paragraph("a", { children: [paragraph("c")] }), paragraph("c")]],
  ["more than a million bytes", holding({ ...text, text: "€".repeat(333_334) })],
  ["itself", cyclic],
  ["lists without end", bottomless],
  ["what JSON has no text for", holding({ ...text, text: 1n })],
  ["a sixth key", [paragraph("a", { note: "" })]],
  ["a key that hides", JSON.parse(`[${JSON.stringify(paragraph("a")).replace("{", '{"__proto__":{},')}]`)],
  ["a seventh level of heading", [paragraph("a", { type: "heading", props: { level: 7 } })]],
  ["a level in words", [paragraph("a", { type: "heading", props: { level: "2" } })]],
  ["a prop of another type", [paragraph("a", { props: { checked: true } })]],
  ["a list that starts at 0", [paragraph("a", { type: "numberedListItem", props: { start: 0 } })]],
  ["a script behind a link", holding(link("javascript:alert(1)"))],
  ["a scheme broken by a line feed", holding(link("java\nscript:alert(1)"))],
  ["a scheme behind a blank", holding(link(" javascript:alert(1)"))],
  ["a reference without a view", holding({ type: "reference", props: { ...card, view: undefined } })],
  ["a table without rows", table({ rows: [] })],
  ["201 rows", table({ rows: rows(201, 1) })],
  ["31 columns", table({ rows: rows(1, 31) })],
  ["two header rows", table({ headerRows: 2 })],
  ["a cell wider than the table", table(cell({ colspan: 31 }))],
])("a document may not hold %s", (_, document) => {
  expect(validPageDocument(document)).toBe(false);
});
