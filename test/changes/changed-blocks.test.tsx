// @vitest-environment happy-dom

import { Diff } from "@renderer/changes/diff";
import type { ChangeDiff } from "@shared/changes/change-proposals";
import type { PageBlock, PageDocument } from "@shared/content/page-document";
import { renderWithTexts } from "@test/support/render";
import { cleanup } from "@testing-library/react";
import { expect, it } from "vitest";

const text = (words: string, styles = {}) => ({ type: "text", text: words, styles }) as const;

/**
 * The id doubles as the text, so a row such as `b → b` names its block. `fields` comes last and
 * may replace the type, props, content or children.
 */
const block = (id: string, fields: object = {}) =>
  ({ id, type: "paragraph", props: {}, content: [text(id)], children: [], ...fields }) as PageBlock;

/** The review's rows for a page's blocks, each as "before → after"; what is struck out stands between tildes. */
function rows(before: PageDocument | null, after: PageDocument | null): string[] {
  const diff: ChangeDiff = {
    id: "page:a",
    kind: "page",
    label: "Azores",
    before: { document: before },
    after: { document: after },
  };
  const { container } = renderWithTexts(<Diff diff={diff} />);
  // `textContent` loses the strike-through, so the marks are written into the DOM before the rows
  // are read.
  for (const struck of container.querySelectorAll("s")) struck.textContent = `~${struck.textContent}~`;
  // The parts of a cell are joined without a space, hence `BookNot ticked` below: the text `Book`,
  // then the label.
  const shown = Array.from(container.querySelectorAll("tbody tr"), (row) =>
    Array.from(row.querySelectorAll("td"), (cell) => cell.textContent).join(" → "),
  );
  // Called many times within one test, so each render is removed before the next.
  cleanup();
  return shown;
}

it("tells of a block what it is and how it looks, not only its words", () => {
  const task = (checked: boolean) => [block("Book", { type: "checkListItem", props: { checked } })];
  const heading = (level: number) => [block("Faial", { type: "heading", props: { level } })];
  // Two runs of text, so that a style can change on the amount alone.
  const price = (styles: object) => [block("price", { content: [text("Due "), text("300 €", styles)] })];
  // A row may hold a bare list of text beside a full `tableCell`; both have to come out as cells
  // parted by `|`.
  const table = (...cells: object[]) => {
    const content = { type: "tableContent", columnWidths: [null, null], rows: [{ cells }] };
    return [block("table", { type: "table", content })];
  };
  const cell = (props: object) => ({ type: "tableCell", props, content: [text("Mia")] });
  const link = (content: string, href: string) => [
    block("link", { content: [{ type: "link", href, content: [text(content)] }] }),
  ];
  // Each case expects a single row. The third turns on bold as well, but only the strike is told.
  // A run of 80 line breaks is shortened to a sign and a count, which keeps the text after it in
  // view.
  const cases: [before: PageDocument, after: PageDocument, row: string][] = [
    [task(false), task(true), "BookNot ticked → BookTicked"],
    [heading(1), heading(2), "FaialHeading 1 → FaialHeading 2"],
    [price({}), price({ strike: true, bold: true }), "Due 300 € → Due ~300 €~"],
    [
      price({}),
      [block("price", { content: [text(`Due 300 €${"\n".repeat(80)}to Mia`)] })],
      "Due 300 € → Due 300 € ⏎ × 80\nto Mia",
    ],
    [price({}), price({ textColor: "red" }), "Due 300 € → Due 300 € (text color: red)"],
    [
      link("Pay", "https://a.example"),
      link("Pay", "https://b.example"),
      "Pay (https://a.example) → Pay (https://b.example)",
    ],
    [
      table([text("Ana")], cell({})),
      table([text("Ana")], cell({ backgroundColor: "blue" })),
      "Ana | MiaTable → Ana | Mia (background color: blue)Table",
    ],
    [
      [block("Note")],
      [block("Note", { type: "codeBlock", props: { language: "js", textAlignment: "right" } })],
      "Note → NoteCode · language: js · text alignment: right",
    ],
  ];
  for (const [before, after, row] of cases) expect(rows(before, after)).toEqual([row]);
});

it("shows each changed block beside what it was, and where it stands", () => {
  const [a, b, c, d] = ["a", "b", "c", "d"].map((id) => block(id)) as [
    PageBlock,
    PageBlock,
    PageBlock,
    PageBlock,
  ];
  // An unchanged block is shown only right before a changed one, to say where that stands: with
  // `c` altered, `b → b` leads and `d` stays out. A block that moves among its siblings takes two
  // rows, gone from the old place and new at the other. One that becomes a child is shown though
  // its words are the same.
  const cases: [before: PageDocument | null, after: PageDocument | null, rows: string[]][] = [
    [
      [a, b, c, d],
      [a, b, block("c", { content: [text("C")] }), d],
      ["b → b", "c → C"],
    ],
    [
      [a, b, c, d],
      [a, c, d],
      ["a → a", "b → —"],
    ],
    [
      [a, b, c, d],
      [b, c, a, d],
      ["a → —", "c → c", "— → a"],
    ],
    [[a, b], [block("a", { children: [b] })], ["a → a", "b → b"]],
    [null, [a, block("b", { children: [c] })], ["— → a", "— → b", "— → c"]],
    [[a], null, ["a → —"]],
    // Only the editor writes out what is usual.
    [[a], [block("a", { props: { textColor: "default", textAlignment: "left" } })], []],
  ];
  for (const [before, after, shown] of cases) expect(rows(before, after)).toEqual(shown);
});
