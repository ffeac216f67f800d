// @vitest-environment happy-dom
import { MarkdownRenderer } from "@renderer/markdown/markdown-renderer";
import { markedMarkdown } from "@renderer/pages/editor/marked-markdown";
import { markdownDocument } from "@renderer/pages/editor/markup-blocks";
import { pastedBlocks } from "@renderer/pages/editor/pasted-blocks";
import { markedMarkup } from "@renderer/util/marked-range";
import type { PageDocument } from "@shared/content/page-document";
import { blockText, flattenBlocks } from "@shared/content/reference-blocks";
import { renderWithTexts } from "@test/support/render";
import { fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";

test.each([
  "Kund*innen, Partner*innen und Gäst*innen: x**2 + y**2, 2*3*4",
  "breakfast*, dinner*, 5 * 3 * 2, (20+30)*(2)*(3), (*) per person (*)",
  "Best wishes\n--\nAna",
  "To bring:\n-",
  "Then:\n3. Museum\n4. Dinner",
  "Hotel Azor ****, Hotel Canal**** (Horta) ^_^ -_-",
  "Ana <ana@a.example>, bob_smith@b.example",
  "3~4 hours for 100~200 euros",
  "src/__init__.py, __init__ and src/_old_/a beside src/_old_/b",
  "src/**/*.ts and test/**/*.ts, **/*.md and **/*.txt",
  "[Status]: done",
  "[^1]: to be paid on arrival",
  "10. March\n12. March\n15. March",
  "1. May\n2. May\n4. May",
  "^\\d+\\.\\*$ and C:\\_old_\\ana, \\\\server\\_2026\\files",
  "docker run \\\n  -p 80:80 \\\n  image",
  "C:\\Users\\ana\\_old_ and https://a.example/b, \\\\server\\new \nat www.b.example, ^\\d+\\.ts$",
  "Dear <name>, a < b > c, a List<String>, R&D",
  "Booking.com, README.md, main.rs",
  "见https://a.example/北京，5*6*7。",
  "双人房*2、单人房*1，2人*3晚*500元",
  "早餐*、晚餐*，酒店****，温泉****",
  "15. 3. 2027 Abflug\n17. 3. 2027 Ankunft",
  "10. März: Ankunft\n11. März: Abreise",
])("%j reads as it was written, in an answer and on a page", (written) => {
  const words = (text: string | null) => text?.replace(/\s+/g, " ").trim();
  const { container } = renderWithTexts(<MarkdownRenderer content={written} />);
  for (const day of container.querySelectorAll("li")) day.prepend(`${day.getAttribute("value")}. `);
  expect(words(container.textContent)).toBe(words(written));
  const blocks = flattenBlocks(markdownDocument(written, "\n"));
  expect(words(blocks.map(blockText).join("\n"))).toBe(words(written));
});

test.each([
  '**Click "Save"**: then wait. The option is **"strict"**.',
  "**src/components/**: the parts (of **main()**, *main()*)",
  '*"Now"*, she said, and *"then"*.',
  "共**3**晚，*很好*的酒店，**第1天**天气晴，请看**看板**",
  "**Schiff**fahrt, **:root**, **!important**",
  "**Note:** `a`**`b`**`c`, **S**imple, **(new)** and **50%**",
])("%j keeps its styles", (written) => {
  const { container } = renderWithTexts(<MarkdownRenderer content={written} />);
  const blocks = flattenBlocks(markdownDocument(written, "\n"));
  for (const text of [container.textContent, blocks.map(blockText).join("")]) expect(text).not.toContain("*");
});

test("Chinese words are bold without blanks, and an address ends before them", () => {
  const written = "**注意：**请看https://a.example/b，**「注意」**后";
  const { container } = renderWithTexts(<MarkdownRenderer content={written} />);
  const bold = Array.from(container.querySelectorAll("strong"), ({ textContent }) => textContent);
  expect(bold).toEqual(["注意：", "「注意」"]);
  expect(container.querySelector("a")?.getAttribute("href")).toBe("https://a.example/b");
  expect(markdownDocument(written, " ")[0]?.content).toMatchObject([
    { text: "注意：", styles: { bold: true } },
    { text: "请看" },
    { type: "link", href: "https://a.example/b" },
    { text: "，" },
    { text: "「注意」", styles: { bold: true } },
    { text: "后" },
  ]);
});

test.each([
  ["a day", { "text/plain": "1. April" }, "1. April"],
  ["a path", { "text/plain": "1. C:\\Users" }, "1. C:\\Users"],
  ["a title", { "text/html": "<h1>1. Azores</h1>", "text/plain": "1. Azores " }, "1. Azores "],
])("%s goes on in the line that it is pasted into", (_name, copied: Record<string, string>, written) => {
  const blocks = pastedBlocks((type) => copied[type] ?? "", true);
  expect(blocks.map((block) => [block.type, blockText(block)])).toEqual([["paragraph", written]]);
});

test("a mail keeps its bold words, the lines of a quote, and the table in it", () => {
  const pasted = (html: string) =>
    pastedBlocks((type) => (type === "text/html" ? html : "Room 10\n2 nights"), false);
  const shown = (html: string) => pasted(html).map((block) => [block.type, blockText(block)]);
  const lines = "<blockquote>Room 10<div>2 nights</div><div>3 guests</div></blockquote>";
  expect(shown(lines)).toEqual([["quote", "Room 10\n2 nights\n3 guests"]]);
  const [title] = pasted('<div style="font-weight: bold">Prices</div><div>Room 10</div>');
  expect(title?.content).toMatchObject([{ text: "Prices", styles: { bold: true } }]);
  // How a title and a link look in an answer comes with them.
  const [heading] = pasted(
    '<h2 style="font-weight: 600">At <a href="https://a.example/b" style="text-decoration: underline">b</a></h2><p>c</p>',
  );
  expect(JSON.stringify(heading?.content)).not.toMatch(/bold|underline/);
  const table = "<blockquote>Prices<table><tr><td>Room</td><td>2</td></tr></table></blockquote>";
  expect(pasted(table).map(({ type }) => type)).toEqual(["paragraph", "table"]);
});

test.each([
  ["a day", "23. April"],
  ["a temperature", "    - 5 °C"],
  ["an age", "> 18"],
  ["several days", "10. March\n12. March"],
])("%s in a cell keeps its first signs", (_name, written) => {
  const blocks = pastedBlocks((type) => (type === "text/plain" ? written : ""), true, true);
  expect(blocks.map((block) => [block.type, blockText(block)])).toEqual([["paragraph", written]]);
});

test.each([
  ["sh", "codeBlock"],
  ["text", "heading"],
  ["", "heading"],
])("what is copied out of a fence of the language %j begins on a page as a %s", async (language, type) => {
  const text = "# Build\n  npm ci\n";
  vi.spyOn(navigator.clipboard, "writeText").mockResolvedValue();
  renderWithTexts(<MarkdownRenderer content={`\`\`\`${language}\n${text}\`\`\``} />);
  fireEvent.click(screen.getByRole("button", { name: "Copy" }));
  await screen.findByRole("button", { name: "Copied" });
  const pasted = (text: string) =>
    pastedBlocks((type) => (type === "text/plain" ? text : ""), false)[0]?.type;
  expect(pasted(text.replaceAll("\n", "\r\n"))).toBe(type);
  expect(pasted("# Of another program")).toBe("heading");
  // The same words, copied as a text.
  fireEvent.copy(document.body);
  expect(pasted(text)).toBe("heading");
});

test("a list out of Word is one with its levels, and one out of Google Docs keeps its ticks", () => {
  const item = (sign: string, level: number, text: string, font = "Symbol") =>
    `<p class=MsoListParagraph style='text-indent:-18.0pt;mso-list:\nl0 level${level} lfo1'><![if !supportLists]><span
    style='font-family:${font}'><span style='mso-list:Ignore'>${sign}<span style='font:7.0pt "Times New Roman"'>&nbsp;&nbsp;
    </span></span></span><![endif]>${text}<o:p></o:p></p>\n`;
  const row = `<tr><td>${item("1.", 1, "", "Arial")}</td><td>Ferry</td></tr>`;
  const copied = [
    ...[item("·", 1, "Boots"), item("o", 2, "red", '"Courier New"'), item("§", 3, "new", "Wingdings")],
    ...[item("1.", 1, "Ferry", "Arial"), item("ü", 2, "paid", "Wingdings"), item("2.", 1, "Hotel", "Arial")],
    ...[
      item("2.1.", 1, "Terms", "Arial"),
      item("§ 1", 1, "Scope", "Arial"),
      item("一、", 1, "范围", "Arial"),
    ],
    `<table>${row}${row}</table>`,
    "<ul><li role=checkbox aria-checked=true><p>Hats</p></li><li role=checkbox><p>Maps</p></li></ul>",
  ];
  const read = (type: string) => (type === "text/html" ? copied.join("") : "·\tBoots\n1.\tFerry");
  const shown = (blocks: PageDocument, indent = ""): string[] =>
    blocks.flatMap((block) => [
      `${indent}${"checked" in block.props ? block.props.checked : block.type}: ${blockText(block).replace(/\s+/g, " ")}`,
      ...shown(block.children, `${indent}  `),
    ]);
  expect(shown(pastedBlocks(read, false))).toEqual([
    ...["bulletListItem: Boots", "  bulletListItem: red", "    bulletListItem: new"],
    ...["numberedListItem: Ferry", "  bulletListItem: paid", "numberedListItem: Hotel"],
    ...["paragraph: 2.1. Terms", "paragraph: § 1 Scope", "paragraph: 一、 范围", "table: 1. Ferry1. Ferry"],
    ...["true: Hats", "false: Maps"],
  ]);
});

test.each([
  ["Boots", "paid", "* [ ] Boots\n* [x] Ferry, [paid](https://a.example/b)"],
  ["Ferry, ", "paid", "Ferry, [paid](https://a.example/b)"],
  ["Horta", "late", "|            |            |\n| ---------- | ---------- |\n| Horta      | late       |"],
  ["run()", "run()", "run()"],
  ["Hats", "red", "* Hats\n  * red"],
  ["red", "new", "* red\n* new"],
])("an answer's part from %j to %j is saved with its boxes, links and cells", (first, last, written) => {
  const answer =
    "- [ ] Boots\n- [x] Ferry, [paid](https://a.example/b)\n\n|Port|When|\n|-|-|\n|Horta|late|\n\n```\nrun()\n```\n- Hats\n  - red\n  - new";
  const { container } = renderWithTexts(<MarkdownRenderer content={answer} />);
  const selection = getSelection()!;
  const texts = document.createTreeWalker(container, NodeFilter.SHOW_TEXT);
  for (let text = texts.nextNode(); text; text = texts.nextNode()) {
    const [start = -1, end = -1] = [first, last].map((words) => text.textContent!.indexOf(words));
    if (start >= 0) selection.setPosition(text, start);
    if (end >= 0) selection.extend(text, end + last.length);
  }
  expect(markedMarkdown(markedMarkup(), `${selection}`)).toBe(written);
});

const wideRow = (cell: string) => `<tr>${`<td>${cell}</td>`.repeat(32)}</tr>`;
const stay = "<tr><td>Arrival</td><td>10. March</td></tr><tr><td>Nights</td><td>2</td></tr>";

test.each([
  [
    "days that don't follow each other",
    '<ol start="10"><li value="10">March</li><li value="15">March</li><li value="12">March</li></ol>',
    ["paragraph: 10. March", "paragraph: 15. March", "paragraph: 12. March"],
  ],
  [
    "a list",
    '<ol start="3"><li>Mix</li><li>Fry</li></ol>',
    ["numberedListItem: Mix", "numberedListItem: Fry"],
  ],
  [
    "a mail that is laid out in tables",
    `<table><tr><td><h1>Your stay</h1></td></tr><tr><td><table>${stay}</table></td></tr><tr><td>Bye</td></tr></table>`,
    ["heading: Your stay", "table: Arrival10. MarchNights2", "paragraph: Bye"],
  ],
  [
    "a note with real ends of lines",
    '<div style="white-space: pre-wrap">Leave at <b>8</b>\nArrive at 9\n<ul>\n<li>Horta</li>\n</ul></div>',
    ["paragraph: Leave at 8\nArrive at 9", "bulletListItem: Horta"],
  ],
  [
    "code with its colours between words",
    '<p>Then:</p><pre><code><div style="white-space: pre"><b>if</b> x:\n    run()\n\nend\n</div></code></pre>',
    ["paragraph: Then:", "codeBlock: if x:\n    run()\n\nend"],
  ],
  [
    "lines within a part",
    "<div>Dear Ada,<div>thanks.<br></div>Bea</div>",
    ["Dear Ada,", "thanks.", "Bea"].map((line) => `paragraph: ${line}`),
  ],
  [
    "what its look alone parts, and an amount that it doesn't,",
    `<nav style="display: flex"><b>Mon, Dec 28</b><select><option>All</option></select><i>4:00 PM</i></nav>
     <div style="display: flex; flex-direction: column"><span>Ryokan Hana</span><span>Verified</span></div>
     <p style="display: flex"><span>€</span><span>45</span><span>.00</span></p>`,
    ["Mon, Dec 28 4:00 PM", "Ryokan Hana", "Verified", "€45.00"].map((line) => `paragraph: ${line}`),
  ],
  [
    "a table that no page can hold",
    `<table>${wideRow("1")}${wideRow("2")}</table>`,
    [`codeBlock: |${" 1 |".repeat(32)}\n|${" 2 |".repeat(32)}`],
  ],
])("%s is pasted as it reads", (_name, html, shown) => {
  const blocks = pastedBlocks((type) => (type === "text/html" ? html : "as\ntext"), false);
  expect(blocks.map((block) => `${block.type}: ${blockText(block)}`)).toEqual(shown);
});
