// @vitest-environment happy-dom
import { createChangeReporter } from "@renderer/pages/editor/change-reporter";
import { createPageEditor } from "@renderer/pages/editor/create-page-editor";
import type { PartialEditorBlock } from "@renderer/pages/editor/editor-schema";
import { markdownDocument } from "@renderer/pages/editor/markup-blocks";
import { normaliseDocument } from "@renderer/pages/editor/normalise-document";
import { createDocumentReader, editorBlocks } from "@renderer/pages/editor/stored-document";
import {
  type InlineItem,
  type PageBlock,
  type PageDocument,
  validPageDocument,
} from "@shared/content/page-document";
import { referenceURL, type ShownReference } from "@shared/content/workspace-references";
import { t } from "@shared/i18n/translate";
import { expect, test } from "vitest";

const text = (words: string, styles = {}): InlineItem => ({ type: "text", text: words, styles });
const link: InlineItem = {
  type: "link",
  href: "/terms",
  content: [{ type: "text", text: "terms", styles: {} }],
};
const reference: InlineItem = {
  type: "reference",
  props: {
    authority: "workspace-content",
    workspaceId: "store",
    itemId: "guide",
    targetKind: "page",
    blockId: "",
    revision: 0,
    label: "Guide",
    view: "card",
  },
};

const block = (type: PageBlock["type"], props: object, content: unknown, children: PageBlock[] = []) =>
  ({ id: `${type}-1`, type, props, content, children }) as PageBlock;
const table = (...rows: unknown[][]) =>
  block("table", {}, { type: "tableContent", columnWidths: [], rows: rows.map((cells) => ({ cells })) });
const spanning = (props: object) => ({ type: "tableCell", props, content: [text("wide")] });

function open(document: PageDocument | null, body = "") {
  const editor = createPageEditor({ document, body, placeholder: "", language: "en" }, t);
  return { editor, read: createDocumentReader(document ?? [], editor.document) };
}

/** As the store gets it. */
const asStored = (document: PageDocument): unknown => JSON.parse(JSON.stringify(document));

test("a page that others read keeps no name of what lies in another store", () => {
  const elsewhere: InlineItem = {
    type: "reference",
    props: { ...reference.props, workspaceId: "personal", label: "Surprise party" } as ShownReference,
  };
  const stored = [block("paragraph", {}, [reference, elsewhere]), { ...table([[elsewhere]]), id: "table" }];
  const { editor } = open(stored);
  const namesIn = (sharedStore?: string) =>
    JSON.stringify(createDocumentReader([], editor.document, sharedStore)(editor.document)).match(
      /Guide|Surprise/g,
    );
  expect(namesIn()).toEqual(["Guide", "Surprise", "Surprise"]);
  expect(namesIn("store")).toEqual(["Guide"]);
});

test.each<[string, PageBlock]>([
  ["links and references in code", block("codeBlock", { textColor: "red" }, [text("see "), link, reference])],
  ["code that is also bold", block("paragraph", {}, [text("npm", { code: true, bold: true })])],
  ["texts and links without words", block("paragraph", {}, [text(""), { ...link, content: [] }, reference])],
  ["a quote on the right", block("quote", { textAlignment: "right" }, [text("said")])],
  ["a heading that folds", block("heading", { isToggleable: true }, [], [block("quote", {}, [])])],
  ["a table with rows of different lengths", table([[text("a")], [text("b")]], [[]])],
  ["a cell that reaches out of its table", table([spanning({ rowspan: 3 }), []], [spanning({ colspan: 2 })])],
])("opens %s, and leaves it as it was stored", (_name, stored) => {
  expect(validPageDocument([stored])).toBe(true);
  const { editor, read } = open([stored]);
  expect(read(editor.document)).toEqual([stored]);
});

test("draws few of thousands of accents on a letter, which the browser would lay out for minutes", () => {
  const stored = block("paragraph", {}, [text(`a${"\u0301".repeat(5000)}`)]);
  const { editor, read } = open([stored]);
  expect(JSON.stringify(editor.document).length).toBeLessThan(1000);
  expect(read(editor.document)).toEqual([stored]);
});

test("an edit changes only what it is about", () => {
  const quote = block("quote", { textAlignment: "right", textColor: "red" }, [text("said")]);
  const code = block("codeBlock", {}, [text("see "), link]);
  const { editor, read } = open([quote, code]);
  editor.updateBlock(quote.id, { content: "written", props: { textColor: "default" } });
  expect(read(editor.document)).toEqual([
    { ...quote, props: { textAlignment: "right", textColor: "default" }, content: [text("written")] },
    code,
  ]);
});

test("a page in Markdown opens as blocks, with links in the place of pictures", () => {
  const { editor } = open(null, "# Azores\n\n![Whales](https://a.example/whale.png)");
  expect(normaliseDocument(editor.document)).toMatchObject([
    { type: "heading", content: [text("Azores")] },
    { content: [{ type: "link", href: "https://a.example/whale.png", content: [text("Whales")] }] },
  ]);
  expect(editor.undo()).toBe(false);
});

test("a page in Markdown opens as it reads: wrapped lines go on, and links to other content are references", () => {
  const { label: _, view, ...target } = reference.props as ShownReference;
  const body = [
    "The boat leaves **at",
    "nine**, from the",
    "old harbour.  ",
    `Bring [the guide](${referenceURL(target)}) or [](${referenceURL(target)}).`,
    "",
    "- a coat that",
    "  is warm",
    "- shoes",
    "",
    "> calm",
    "> sea",
    "",
    "```",
    "a",
    " b",
    "```",
    "Home",
    "===",
    "by the",
    "same way",
  ];
  const { editor } = open(null, body.join("\n"));
  expect(normaliseDocument(editor.document)).toMatchObject([
    {
      type: "paragraph",
      content: [
        text("The boat leaves "),
        text("at nine", { bold: true }),
        text(", from the old harbour.\nBring "),
        { type: "reference", props: { ...target, label: "the guide", view: "inline" } },
        text(" or "),
        { type: "reference", props: { ...target, label: "", view: "inline" } },
        text("."),
      ],
    },
    { type: "bulletListItem", content: [text("a coat that is warm")], children: [] },
    { type: "bulletListItem", content: [text("shoes")] },
    { type: "quote", content: [text("calm sea")] },
    { type: "codeBlock", content: [text("a\n b")] },
    { type: "heading", content: [text("Home")] },
    { type: "paragraph", content: [text("by the same way")] },
  ]);
});

/** The text of a page's file after something was added at its end. */
function savedText(body: string): string {
  const { editor } = open(null, body);
  let saved = "";
  const reporter = createChangeReporter(editor, [], (_document, text) => {
    saved = text;
  });
  editor.insertBlocks([{ type: "paragraph", content: "Added" }], editor.document.at(-1)!, "after");
  reporter.schedule();
  reporter.flush();
  return saved.replace(/\n\nAdded\n+$/, "");
}

test("a click below the last line, which begins an empty one, leaves nothing to save", () => {
  const { editor } = open(null, "The ferry is calm.");
  const saved: PageDocument[] = [];
  const reporter = createChangeReporter(editor, [], (document) => saved.push(document));
  const [line] = editor.insertBlocks([{ type: "paragraph" }], editor.document.at(-1)!, "after");
  reporter.schedule();
  reporter.flush();
  expect(saved).toEqual([]);
  editor.updateBlock(line!, { content: "Bring a coat." });
  reporter.schedule();
  reporter.flush();
  expect(saved).toMatchObject([[{}, { content: [text("Bring a coat.")] }]]);
});

test.each([
  ["Dear <name>, a < b > c, a List<String> for <guest@example.com>"],
  ["# For <first_name> and <last_name>\n\n* to **<name>**\n* [ ] [see <name>](https://a.example)"],
  ["`<b>` and `</b>`, press <b>\n\n```html\n<p onclick='a_b_c'>x</p>\n```"],
  ["before <!-- *note* --> after\n\n<!-- of\n\n* two -->"],
  ["<details>\n\n<summary>More</summary>\n\nText **x**\n\n</details>"],
  ['<img src="https://a.example/_b_/c.png" onerror="alert(1)">\n\n<script>alert(1)</script>'],
  ["| <name>     | b          |\n| ---------- | ---------- |\n| one<br>two | <!-- c --> |"],
  ["[`List`](https://a.example/a) and [the `<name>` tag](https://a.example)"],
  ["the files in \\\\server\\_2026\\(old)\\\nand C:\\_old_\\ana\\.ssh, in *italics*"],
  ["above\n\n---\n\n***\n\ncall [us](tel:+351291) or [write](mailto:a@a.example)"],
])("a page in Markdown that is changed elsewhere keeps what the editor can't show: %j", (body) => {
  expect(savedText(body)).toBe(body);
});

test.each([
  ['[docs](https://a.example/a_(b) "All of it")', "[docs](https://a.example/a_\\(b\\)) (All of it)"],
  ["[![Build](b.svg)](https://a.example)", "https://a.example [Build](b.svg)"],
  ["![](a.png) and `![a](b)`, [sic](my own remark)", "a.png and `![a](b)`, [sic](my own remark)"],
  [
    "| a |\n|---|\n| b | c |",
    "| a          |            |\n| ---------- | ---------- |\n| b          | c          |",
  ],
  ["3. Mix\n   - well\n4. Wait\n\n   an hour\n\n5. Fry", "3. Mix\n   * well\n4. Wait\n\nan hour\n\n5. Fry"],
  ["> Anna\n>> so\n>\n> ```\n> a\n> ```", "> Anna\n\n> so\n\n```text\na\n```"],
  [`Fares\n${"|a".repeat(40)} b`, `Fares ${"|a".repeat(40)} b`],
  ["---\na: 1\nb:\n - 2\n---\nc", "```yaml\na: 1\nb:\n - 2\n```\n\nc"],
])("a page in Markdown keeps in another form what has no place in its own: %j", (body, saved) => {
  expect(savedText(body)).toBe(saved);
});

test("markup that a page can hold becomes a part of it, and a line of other markup stands by itself", () => {
  expect(savedText("<b>bold</b> <a href='https://a.example'>site</a><br>next")).toBe(
    "**bold** [site](https://a.example)\\\nnext",
  );
  expect(savedText("<ul><li>to <name><li>two</ul>")).toBe("* to <name>\n* two");
  expect(savedText("to\n<name>\n<div>\nin *it*\n</div>")).toBe("to <name>\n\n<div>\n\nin *it*\n\n</div>");
});

// A time that grew with the square of its lines would be minutes.
test("a long log without a blank line is looked through at once", { timeout: 30_000 }, () => {
  const log = "ready\n".repeat(100_000).trim();
  expect(markdownDocument(log, "\n")).toMatchObject([{ type: "codeBlock", content: [text(log)] }]);
});

test("of many large tables the editor opens the last as text, which stays a table until it is changed", () => {
  const rows = Array.from({ length: 200 }, () => Array.from({ length: 30 }, () => [text("a")]));
  const stored = ["a", "b", "c", "d"].map((id) => ({ ...table(...rows), id }));
  const blocks = editorBlocks(stored);
  expect(blocks.map(({ type }) => type)).toEqual(["table", "table", "table", "codeBlock"]);

  const { editor } = open([]);
  editor.replaceBlocks(editor.document, blocks.slice(3));
  const read = createDocumentReader(stored, editor.document);
  expect(read(editor.document)).toEqual(stored.slice(3));
  editor.updateBlock("d", { content: "| a |" });
  expect(read(editor.document)).toMatchObject([{ type: "codeBlock", content: [text("| a |")] }]);
});

const tableOf = (columns: number, rows: number, end = "|") =>
  [..."ab".repeat(rows / 2)]
    .map((cell, row) => `|${cell}`.repeat(columns) + end + (row ? "" : `\n${"|-".repeat(columns)}|`))
    .join("\n");

test.each([
  ["a table with too many columns", tableOf(31, 4)],
  ["a table with too many rows", tableOf(2, 202)],
  ["a paragraph full of marks", "*a ".repeat(30_000).trim()],
])("a page in Markdown keeps %s as it was written", (_name, written) => {
  const { editor } = open(null, `# Azores\n\n${written}\n\n- calm`);
  const document = normaliseDocument(editor.document);
  expect(document).toMatchObject([
    { type: "heading" },
    { type: "codeBlock", props: { language: "" }, content: [text(written)] },
    { type: "bulletListItem" },
  ]);
  expect(validPageDocument(asStored(document))).toBe(true);
});

test.each(['rowspan="2"', 'colspan="100000000"', 'colspan="&#57;99999999"', 'colspan="1e9"'])(
  "a page in Markdown opens though a cell of its markup reaches out of the table: %s",
  (span) => {
    const { editor } = open(null, `<table><tr><td ${span}>calm</td></tr></table>\n\n- calm`);
    expect(normaliseDocument(editor.document)).toMatchObject([{ type: "table" }, { type: "bulletListItem" }]);
  },
);

test("a page in Markdown opens with its tables, up to the largest that can be stored, its code and its lists", () => {
  const code = `\`\`\`csv\n${"|a".repeat(40)} b\n\n# no heading\n\`\`\``;
  const list = "- **a** and `b`\n".repeat(600);
  const { editor } = open(null, `${tableOf(20, 4, "")}\n\n${code}\n\n${tableOf(2, 200)}\n\n${list}`);
  const document = normaliseDocument(editor.document);
  const types = document.map(({ type }) => type);
  expect(types).toEqual(["table", "codeBlock", "table", ...Array(600).fill("bulletListItem")]);
  expect(validPageDocument(asStored(document))).toBe(true);
});

test("whatever comes into the editor can be stored", () => {
  const { editor } = open([]);
  const nested = (depth: number): PartialEditorBlock => ({
    type: "bulletListItem",
    content: `level ${depth}`,
    children: depth < 11 ? [nested(depth + 1)] : [],
  });
  editor.replaceBlocks(editor.document, [
    ...editor.tryParseMarkdownToBlocks(
      "```c#\nvar a;\n```\n\nCall [us](tel:123) or [write](https://a.example)",
    ),
    {
      type: "numberedListItem",
      props: { start: 0 },
      content: [{ type: "link", href: "ftp://a.example", content: "zeroth" }],
    },
    {
      type: "paragraph",
      props: { textColor: "rgb(1, 2, 3)" },
      content: [{ type: "text", text: "red", styles: { backgroundColor: "#f00", bold: true } }],
    },
    nested(0),
    {
      type: "table",
      content: { type: "tableContent", rows: Array.from({ length: 450 }, () => ({ cells: ["x"] })) },
    },
  ]);

  const document = normaliseDocument(editor.document);
  expect(validPageDocument(asStored(document))).toBe(true);
  expect(document[0]).toMatchObject({ props: { language: "" }, content: [text("var a;")] });
  expect(document[1]?.content).toEqual([
    text("Call us or "),
    { type: "link", href: "https://a.example", content: [text("write")] },
  ]);
  expect(document[2]).toMatchObject({ props: {}, content: [text("zeroth")] });
  expect(document[3]).toMatchObject({ props: {}, content: [text("red", { bold: true })] });
  expect(JSON.stringify(document)).toContain("level 11");
  expect(document.filter(({ type }) => type === "table")).toHaveLength(3);
});
