// @vitest-environment happy-dom
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { markdownDocument } from "@renderer/pages/editor/markup-blocks";
import { writtenDocument } from "@shared/markdown/written-document";
import { expect, test } from "vitest";

/** As a page has it, and saves it again. */
const written = (body: string) => writtenDocument(markdownDocument(body, "\n"));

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
