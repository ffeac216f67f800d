import { readFileSync } from "node:fs";
import { join } from "node:path";
import type { PageBlock } from "@shared/content/page-document";
import { blockOf, markdownBlocks } from "@shared/markdown/markdown-blocks";
import { textItem } from "@shared/markdown/markdown-words";
import { writtenDocument } from "@shared/markdown/written-document";
import { expect, test } from "vitest";

/** As a page has it, and saves it again. */
const written = (body: string) => writtenDocument(markdownBlocks(body, "\n"));

test.each(["meeting-notes", "technical-note", "travel-report"])("%s come back sign by sign", (name) => {
  const body = readFileSync(join(import.meta.dirname, "documents", `${name}.txt`), "utf8");
  expect(written(body)).toBe(body);
});

test.each([
  "**`npm start`:** opens it, *`a` and **b**: c*, ~~`d` **e**: f~~, ***g*: h**",
  "**See [the *old* `page`](https://a.example/b): now**, [a **b** c](https://a.example)",
  "**Hotel \\*\\*\\*\\*:** two nights",
  "a `b`<br>`c` d",
  "Ana<b>, Bob</b>, 请看[网站](https://a.example)<b>注意</b>和<b>，很好</b>, <s>两晚，</s>三晚",
  "<b>Check-in:</b>15:00, **S**imple, <b>30</b>*%* and 4<s>5</s>",
])("%s has the signs of each style once", (line) => {
  expect(written(line)).toBe(`${line}\n`);
});

test.each([
  ["- ", "Bring:\\\n\\- boots\\\n\\+ coats\\\n**or**\\\n\\* hats"],
  ["# ", "Rooms:\\\n\\# 5\\\n\\> 18\\\n1\\. upstairs\\\n2. below"],
  ["> at its start", "\\>12 years:\\\n\\>12 years"],
  ["a number in a list", "* Arrival:\\\n15\\. March\\\n1\\. floor\\\n**---**"],
  ["===", "Total\\\n\\==="],
  ["a title's second line", "# Azores<br>in May"],
])("a line within a paragraph stays one with %s", (_sign, text) => {
  expect(written(text)).toBe(`${text}\n`);
});

const blockWith =
  (type: PageBlock["type"]) =>
  (text: string, below: PageBlock[] = []) =>
    blockOf(type, [textItem(text)], {}, below);
const [line, item, step] = [
  blockWith("paragraph"),
  blockWith("bulletListItem"),
  blockWith("numberedListItem"),
];
const cell = (text: string, props = {}) => ({ type: "tableCell", props, content: [textItem(text)] });
const table = (...rows: unknown[][]) =>
  blockOf("table", { type: "tableContent", columnWidths: [], rows: rows.map((cells) => ({ cells })) });
const link = (text: string) => ({ type: "link", href: "/a", content: [textItem(text)] });
const bold = (text: string) => textItem(text, { bold: true });

test.each<[string, PageBlock[], string[]]>([
  [
    "a line below an item, which ends all lists",
    [item("a", [step("b", [item("c")]), item("d", [line("e"), item("f")]), item("g")]), item("h"), step("i")],
    ["* a", "  1. b", "     * c", "  * d", "", "e", "", "* f", "* g", "* h", "", "1. i"],
  ],
  [
    "numbers that go on below a line",
    [step("a"), step("b", [line("c")]), step("d")],
    ["1. a", "2. b", "", "c", "", "3. d"],
  ],
  [
    "cells that span others",
    [table([cell("a|b", { colspan: 2 })], [cell("c", { rowspan: 2 }), cell("d\ne")], [cell("f")])],
    [
      "|            |            |",
      "| ---------- | ---------- |",
      "| a\\|b       |            |",
      "| c          | d<br>e     |",
      "|            | f          |",
    ],
  ],
  [
    "a cell that reaches out of its table, and a short row",
    [table([cell("a", { rowspan: 3 })], [cell("b"), []])],
    [
      "|            |            |",
      "| ---------- | ---------- |",
      "| a          |            |",
      "| b          |            |",
    ],
  ],
  [
    "words and links in parts, and other ends of lines",
    [blockOf("quote", [bold("a"), textItem("\n"), bold(""), bold("b\u2028c"), link("d"), link("e")])],
    ["> **a\\", "> b\u2028c**[de](/a)"],
  ],
])("a page is written with %s", (_name, document, lines) => {
  expect(writtenDocument(document)).toBe(`${lines.join("\n")}\n`);
});
