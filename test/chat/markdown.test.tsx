// @vitest-environment happy-dom

import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { MessageBubble } from "@renderer/chat/messages/message-bubble";
import { looksLikeFilePath, openFileFromChat } from "@renderer/markdown/chat-file-link";
import { isRenderableSvg } from "@renderer/markdown/code/svg-block";
import { SvgPicture } from "@renderer/markdown/code/svg-picture";
import {
  CodeBlock,
  FileLinksContext,
  MARKDOWN_ELEMENTS,
  TextFileContext,
} from "@renderer/markdown/markdown-elements";
import { MarkdownRenderer } from "@renderer/markdown/markdown-renderer";
import prose from "@renderer/markdown/prose.module.css";
import { useAppStore } from "@renderer/store/app-store";
import { getLanguage, highlightCodeToHtml, highlightInSteps } from "@renderer/syntax/code-highlight";
import { LANGUAGE_FACTORIES } from "@renderer/syntax/fence-languages";
import { splitMarkdown } from "@shared/markdown/split-markdown";
import { workspace } from "@test/frame/fixtures";
import { renderWithTexts } from "@test/support/render";
import { fireEvent } from "@testing-library/react";
import type { ReactNode } from "react";
import { renderToStaticMarkup } from "react-dom/server";
import Markdown from "react-markdown";
import remarkGfm from "remark-gfm";
import { expect, onTestFinished, test, vi } from "vitest";

/**
 * One paragraph of 1249 characters, without any marks.
 */
const LONG = "word ".repeat(250).trim();
/**
 * Makes markup comparable between a text drawn in pieces and the same text drawn whole. Line
 * breaks between tags go, and each wrapper of a piece is replaced by its children, because both
 * exist only where a text was cut. The list from querySelectorAll is static, so the loop may
 * change the page as it runs.
 */
const htmlOf = (node: ReactNode) => {
  const page = document.createElement("div");
  page.innerHTML = renderToStaticMarkup(node).replaceAll(">\n<", "><");
  for (const piece of page.querySelectorAll(`.${prose.prosePiece}`)) piece.replaceWith(...piece.childNodes);
  return page.innerHTML;
};

// The texts have spots where a wrong cut would change the reading: a blank line inside a fence or
// a list item, a definition that stands after the link that needs it, a table row that would lose
// its head. The first entry is only the name of the case.
test.for([
  ["paragraphs and headings", `${LONG}\n\n# Head\n\n${LONG}\nmore\n===`],
  ["plain words", "Well: 1 > 0 | # - + = ! (so) \n"],
  ["a bare link", "See WWW.a.test"],
  ["a loose list", `1. ${LONG}\n\n2. b\n\n   c\n\nafter`],
  ["a fence with blank lines and a shorter fence", "a\n````md x\n```\n\nb\n```\n````\nc"],
  ["an open fence", "~~~zz\na\n"],
  ["an empty fence", "```\n```"],
  ["a fence in a list", `- a\n  \`\`\`\n  b\n\n  c\n  \`\`\`\n- ${LONG}\n\nafter`],
  ["a fence that opens a list item", "- ```\n  a\n  ```\n\n```\nb\n```\nc"],
  ["code in a line", "```a``` b\n\nc"],
  ["a reference", `[a][x] ${LONG}\n\n${LONG}\n\n[x]: https://a.test`],
  ["a reference whose label spans lines", `[a][x y] ${LONG}\n\n${LONG}\n\n[x\ny]: https://a.test`],
  ["a reference in a list item", `[a][x] ${LONG}\n\n${LONG}\n\n- [x]:\n  https://a.test`],
  ["a table", `${LONG}\n\n| a |\n|---|\n| ${LONG} |\n| b |`],
  ["Windows line ends", "a\r\n```zz\r\nb\r\n```\r\nc"],
  ["a long quoted letter with a note", `${`> ${LONG}\r\n>\r\n`.repeat(12)}> End.[^1]\r\n\r\n[^1]: Note`],
])("%s read the same in pieces as whole", ([, content]) => {
  // The measure is a single run of the parser over the full text. It stands in the same element as
  // the renderer's output, because the comparison includes the outermost tag.
  const whole = (
    <div className={prose.prose} data-prose>
      <Markdown remarkPlugins={[remarkGfm]} components={MARKDOWN_ELEMENTS}>
        {content}
      </Markdown>
    </div>
  );
  expect(htmlOf(<MarkdownRenderer content={content!} />)).toBe(htmlOf(whole));
});

// The text grows by paragraphs, by items of one list and by words of a single paragraph. The title
// shows the index, as the parts are too long for it.
test.for([`${LONG}\n\n`, `- ${LONG}\n`, `${LONG} `])(
  "a growing answer changes only its last, short piece (%#)",
  (part) => {
    // The last piece is left out because more text may still change it. Those before it must be
    // equal at 30 and at 40 parts, so that a growing answer leaves them as they are.
    const settled = splitMarkdown(part.repeat(30), true).slice(0, -1);
    const later = splitMarkdown(part.repeat(40), true);
    expect(later.slice(0, settled.length)).toEqual(settled);
    // At 40 parts the text has about 50,000 characters, of which fewer than 7000 may be left in
    // the piece that still changes.
    expect(later.at(-1)!.text.length).toBeLessThan(7000);
  },
);

// Short texts can be costly to draw. The first has only 1802 characters, but each of its 300 rows
// is filled up to 300 cells, which makes 90,000. In the false tables the line below the head has
// one cell for two columns, or a space between its dashes, so the rows are no table but one
// paragraph full of open marks.
test.for([
  ["a table that would have many cells", `${"|a".repeat(300)}\n${"|-".repeat(300)}\n${"b\n".repeat(300)}`],
  ["such a table in a list", `- ${"|a".repeat(300)}\n  ${"|-".repeat(300)}\n${"  b\n".repeat(300)}`],
  ["one paragraph full of marks", "*a_ ".repeat(3000)],
  ["marks below a false table's head", `|a|b|\n|-|\n${"|*a_ \n".repeat(2000)}`],
  ["such rows below what only looks like one", `|a|b|\n|- -|\n${"|*a_ \n".repeat(2000)}`],
  ["quotes in quotes", `${">".repeat(3000)}a`],
  ["lists in lists", `${"- ".repeat(2000)}a`],
  ["an endless paragraph", "some **text**\n".repeat(20_000)],
  ["an endless word", `*${"a".repeat(100_000)}`],
])("%s is shown as it was written, and whole", ([, text]) => {
  const pieces = splitMarkdown(text!);
  // A set, because the number of pieces does not matter here, only that none is of another kind.
  expect(new Set(pieces.map(({ kind }) => kind))).toEqual(new Set(["plain"]));
  // Joined without anything between them, the pieces give back the text, so no cut drops or
  // doubles a character.
  expect(pieces.map((piece) => piece.text).join("")).toBe(text);
});

test("long texts of the usual kind are still drawn, in short pieces where they can be cut", () => {
  // These 57,020 characters stay one piece, since rows cut off from their head would no longer be
  // a table.
  const table = `| a | b |\n|---|---|\n${"| **a** | [b](c) |\n".repeat(3000)}`;
  expect(splitMarkdown(table)).toEqual([{ kind: "prose", text: table }]);

  // The list has 160,000 characters. It may be cut only before an outer item: a piece that began
  // with the inner one would lose the nesting.
  const list = splitMarkdown("- **a** b\n  - c\n".repeat(10_000));
  expect(Math.max(...list.map(({ text }) => text.length))).toBeLessThan(5000);
  expect(list.every(({ kind, text }) => kind === "prose" && text.startsWith("- **a**"))).toBe(true);

  // The definition at the end is added to the first piece. Without it the [a] there would be bare
  // brackets, as the pieces are parsed one by one.
  const withBomb = splitMarkdown(`[a]\n\n${LONG}\n\n${"*a_ ".repeat(3000)}\n\n[a]: /b`);
  expect(withBomb[0]).toEqual({ kind: "prose", text: expect.stringMatching(/^\[a\][\s\S]*\n\[a\]: \/b$/) });

  // The 12,000 characters of marks become three plain pieces, while the paragraphs beside them
  // stay prose and keep their bold words.
  const beside = splitMarkdown(`Thanks to:\n\n${"*a_ ".repeat(3000)}\n\nAll of **them**.`);
  expect(beside.map(({ kind }) => kind)).toEqual(["prose", ...Array(3).fill("plain"), "prose"]);

  // Each table has 15,000 cells below its head. Six of the nine equal ones are still drawn, so the
  // sum over the whole text counts and not just the single table.
  const wide = `${"|a".repeat(100)}\n${"|-".repeat(100)}\n${"b\n".repeat(150)}`;
  const tables = splitMarkdown(`${wide}\nAnd **so** on\n\n`.repeat(9)).map(({ kind, text }) => [kind, text]);
  expect(tables.filter(([kind, text]) => kind === "prose" && text?.startsWith("|a"))).toHaveLength(6);
  // A table that is refused does not take the prose after it along.
  expect(tables.at(-1)).toEqual(["prose", expect.stringContaining("And **so** on")]);

  // These 10,500 characters are full of marks, but in short items, so they are cut into prose and
  // not shown plain.
  const dense = splitMarkdown("- **a** [b](c)\n".repeat(700));
  expect(dense.map(({ kind }) => kind)).toEqual(["prose", "prose", "prose"]);

  // The definitions stand once, after 60 sections that use them. The label [X  y] has to find [x
  // y], because case and the number of spaces do not count in labels.
  const changes = `${`## [1.2]\n\n- See [this][X  y].[^n]\n\n${LONG}\n\n`.repeat(60)}[1.2]: /a\n[x y]: /b\n\n[^n]: Note`;
  // Every piece gets a parser of its own, so a link appears only if its definition came along with
  // the piece.
  const html = htmlOf(
    splitMarkdown(changes).map(({ text }, index) => (
      <Markdown key={index} remarkPlugins={[remarkGfm]}>
        {text}
      </Markdown>
    )),
  );
  // Splitting gives one part more than there are matches, so 61 parts mean 60 links, one for each
  // section.
  expect(html.split('<a href="/a"')).toHaveLength(61);
  expect(html.split('<a href="/b"')).toHaveLength(61);
  // A note drawn as a definition, in a piece that does not refer to it, would show nothing. It has
  // to come out as it was written.
  expect(html).toContain("[^n]: Note");
});

test("the long READMEs of the installed packages read the same in pieces as whole", () => {
  // The paths are relative, so the test has to run from the folder of package.json, with its
  // packages installed.
  const { dependencies, devDependencies } = JSON.parse(readFileSync("package.json", "utf8"));
  const texts = Object.keys({ ...dependencies, ...devDependencies })
    .flatMap((name) => ["README.md", "readme.md"].map((file) => join("node_modules", name, file)))
    .filter((path) => existsSync(path))
    .map((path) => readFileSync(path, "utf8"))
    .filter(({ length }) => length > 12_000 && length < 60_000);
  // Without enough texts the loop below would pass and prove little.
  expect(texts.length).toBeGreaterThan(9);

  const draw = (text: string) => (
    <Markdown key={text} remarkPlugins={[remarkGfm]} components={MARKDOWN_ELEMENTS}>
      {text}
    </Markdown>
  );
  // Takes out all white space, because a cut changes the line breaks between blocks. Differences
  // in spaces within the text are therefore not noticed here.
  const markupOf = (nodes: ReactNode) => renderToStaticMarkup(nodes).replace(/\s+/g, "");
  for (const text of texts) {
    const pieces = splitMarkdown(text);
    // A usual README must not fall back to unformatted text, however long it is.
    expect(pieces.filter(({ kind }) => kind === "plain")).toEqual([]);
    // What is drawn as one is the whole.
    if (pieces.length === 1 && pieces[0]?.text === text) continue;
    // Code pieces carry the props of CodeBlock and no fence, so they go to it directly and not
    // through the parser.
    const drawn = pieces.map((piece, index) =>
      piece.kind === "code" ? <CodeBlock key={index} {...piece} /> : draw(piece.text),
    );
    expect(markupOf(drawn)).toBe(markupOf(draw(text)));
  }
});

test("a long table stays a table however often it is drawn while it grows, and so does what begins like it", () => {
  let now = 0;
  // Each look at the clock moves it on by half a second, so whatever is timed with it seems slow.
  const clock = vi.spyOn(performance, "now").mockImplementation(() => (now += 500));
  // Also restores the clock when an expectation fails.
  onTestFinished(() => clock.mockRestore());
  const table = (rows: number) => `| a |\n|---|\n${"| **b** |\n".repeat(rows)}`;
  const { container, rerender } = renderWithTexts(<MarkdownRenderer content={table(1)} live />);
  // Counts bold words inside cells. A table shown as plain text would give 0.
  const rows = () => container.querySelectorAll("td strong").length;
  for (let count = 2; count < 9; count++) {
    rerender(<MarkdownRenderer content={table(count)} live />);
    expect(rows()).toBe(count);
  }
  // The finished text is drawn once more without live, and must stay a table too.
  rerender(<MarkdownRenderer content={table(9)} />);
  expect(rows()).toBe(9);
  // Another key mounts a new component whose text begins as the first one did. Nothing remembered
  // from the slow drawings before may turn it plain.
  rerender(<MarkdownRenderer key="next" content={table(1)} live />);
  expect(rows()).toBe(1);
});

test("every fence name has a grammar whose markup is the code, escaped, in lines that stand alone", async () => {
  // Has a comment over two lines, quotes, a tag, an ampersand and an empty line, so that escaping
  // and line ends are both put to the test.
  const code = '/* a\nb */ x = "<img src=x>" & 1\n\n# y';
  // Pins the number of names, so it has to change along with the list.
  expect(LANGUAGE_FACTORIES.size).toBe(107);
  for (const name of LANGUAGE_FACTORIES.keys()) {
    // The name is padded and in capitals, yet afterwards the plain name must find the grammar.
    // Loading comes first because the highlighter itself is not awaited.
    await getLanguage(` ${name.toUpperCase()} `);
    const lines = highlightCodeToHtml(code, name)?.split("\n");
    // Spans are taken out line by line. One that ran over a line break would leave half a tag in
    // its line and fail the comparison.
    const texts = lines?.map((line) => line.replace(/<span class="[^"]+">([^<]*)<\/span>/g, "$1"));
    // The second argument names the language in the failure, since all of them share one test.
    expect(texts?.join("\n"), name).toBe('/* a\nb */ x = "&lt;img src=x&gt;" &amp; 1\n\n# y');
  }
  // Every plain object inherits a constructor, so a careless lookup by name would find something
  // here.
  expect(await getLanguage("constructor")).toBeNull();
});

test("a piece of PHP is coloured without its opening tag", async () => {
  await getLanguage("php");
  // In a PHP file, text before the opening tag is output as it stands. A snippet in a chat has to
  // be read as code all the same.
  expect(highlightCodeToHtml("return $total;", "php")).toMatch(/<span class="[^"]+">return<\/span>/);
});

test.for(["ts", "lua"])("long %s comes out in steps as it would at once", async (name) => {
  const code = `${"x = 1\n".repeat(198)}/* --[[\n\n\n]] */\n${'y = "a"\n'.repeat(300)}`;
  const sheets: string[] = [];
  for await (const sheet of highlightInSteps(code, name)) sheets.push(sheet);
  // The sheets come without the line break between them, so the join adds it.
  expect(sheets.join("\n")).toBe(highlightCodeToHtml(code, name));
});

// An absolute path counts only inside the root, whatever its case and slashes. The path
// c:/repo/../x.ts leaves the root again, and c:/repository only begins with the same letters. A
// bare .gitignore is no link, but ./.gitignore is.
test.for([
  ["src/app.ts", true],
  ["./.gitignore", true],
  ["c:\\repo\\src\\x.ts", true],
  ["c:/repo/../x.ts", false],
  ["c:/repository/x.ts", false],
  ["/etc/hosts.conf", false],
  [".gitignore", false],
  ["app.ts:12", false],
  ["a.b", false],
  ["文档/会议记录.md", true],
  ["Übersicht.md", true],
  ["see a.ts", false],
  ["app/[id]/page.tsx", false],
] as const)("%s is a file link: %s", ([text, isLink]) => {
  expect(looksLikeFilePath(text, ["C:\\Repo\\"])).toBe(isLink);
});

test("a file opens under its place in the workspace, by which git knows it", async () => {
  useAppStore.setState({ activeWorkspace: workspace("repo") });
  await openFileFromChat("/repo/Src/app.ts");
  // Src keeps its capital: a path changed for comparison with the root must not end up here.
  expect(useAppStore.getState().previewTarget).toMatchObject({ name: "app.ts", relativePath: "Src/app.ts" });
});

// A line, a column, a heading or angle brackets are taken off before the file is looked for.
// Escapes are decoded exactly once: 100%25.md becomes 100%.md, and decoding that again would
// throw. A plus stays a plus.
test.for([
  ["/repo/a.ts", "a.ts"],
  ["src/a.ts:12", "a.ts"],
  ["a.ts:12:3", "a.ts"],
  ["a.ts#usage", "a.ts"],
  ["<Übersicht März.md>", "Übersicht März.md"],
  ["app/[id]/page.tsx:3", "page.tsx"],
  ["100%25.md", "100%.md"],
  ["a+b%20(1).md", "a+b (1).md"],
] as const)(
  "a link to %s opens the file, but not from a text about another project",
  async ([href, file]) => {
    const openExternal = vi.fn(async () => {});
    // Finds a file for whatever name is asked, so the name in the preview shows what was made of
    // the link.
    const search = async (name: string) => [{ name, path: `/repo/src/${name}`, relativePath: `src/${name}` }];
    vi.stubGlobal("oruDesktop", { system: { openExternal }, files: { search } });
    const target = () => useAppStore.getState().previewTarget;
    for (const isOwn of [false, true]) {
      useAppStore.setState({ activeWorkspace: workspace("repo"), previewTarget: null });
      const { container, unmount } = renderWithTexts(
        <FileLinksContext value={isOwn}>
          <MarkdownRenderer content={`See [the code](${href}).`} />
        </FileLinksContext>,
      );
      fireEvent.click(container.querySelector("a")!);
      await vi.waitFor(() => expect(target()?.name).toBe(isOwn ? file : undefined));
      // The mock is shared by both rounds. The link from another project goes to openExternal in
      // the first, and a count that is still one after the second shows that the own file did not.
      expect(openExternal).toHaveBeenCalledOnce();
      unmount();
    }
  },
);

test("the menu of a link to a file opens it, as a click does", async () => {
  const search = async (name: string) => [{ name, path: `/repo/${name}`, relativePath: name }];
  vi.stubGlobal("oruDesktop", { files: { search } });
  useAppStore.setState({ activeWorkspace: workspace("repo"), previewTarget: null });
  // Drawn as a whole message, because the message has a menu of its own that could open as well.
  const message = { id: "m1", role: "assistant", content: "See [the plan](plan.md).", timestamp: 0 } as const;
  const { container, getByRole, getAllByRole } = renderWithTexts(<MessageBubble message={message} />);
  fireEvent.contextMenu(container.querySelector("a")!);
  // The right button opens nothing above an entry, also not the message's own menu.
  fireEvent.contextMenu(getByRole("menuitem", { name: "Open Link" }));
  expect(getAllByRole("menu")).toHaveLength(1);
  fireEvent.click(getByRole("menuitem", { name: "Open Link" }));
  await vi.waitFor(() => expect(useAppStore.getState().previewTarget?.name).toBe("plan.md"));
});

test("a link to a file that has gone opens no other one whose name only contains its own", async () => {
  const files = [{ name: "old-plan.md", path: "/repo/old-plan.md", relativePath: "old-plan.md" }];
  const search = vi.fn(async () => files);
  vi.stubGlobal("oruDesktop", { files: { search } });
  useAppStore.setState({ activeWorkspace: workspace("repo"), previewTarget: null });
  await openFileFromChat("plan.md");
  // Shows that the search did run, so the empty preview means its answer was refused.
  expect(search).toHaveBeenCalledWith("plan.md");
  expect(useAppStore.getState().previewTarget).toBeNull();
});

// The folder of the text comes first: plan.md is found in docs although the root has one too. What
// docs lacks, as src/a.ts, is taken from the root.
test.for([
  ["plan.md", "docs/plan.md"],
  ["../plan.md", "plan.md"],
  ["src/a.ts", "src/a.ts"],
] as const)("a link to %s in docs/guide.md opens %s", async ([href, opened]) => {
  const paths = ["plan.md", "docs/plan.md", "src/a.ts"];
  // For plan.md this finds both files, the one in the root first, so taking the first hit would
  // open the wrong one.
  const search = async (name: string) =>
    paths
      .filter((path) => path.endsWith(name))
      .map((path) => ({ name, path: `/repo/${path}`, relativePath: path }));
  // Takes the root off before it looks: /repo/docs/src/a.ts becomes docs/src/a.ts, which is not in
  // the list.
  const pathKind = async (path: string) => ({
    exists: paths.includes(path.slice("/repo/".length)),
    isDirectory: false,
  });
  vi.stubGlobal("oruDesktop", { system: { pathKind }, files: { search } });
  useAppStore.setState({ activeWorkspace: workspace("repo"), previewTarget: null });
  const { container } = renderWithTexts(
    <TextFileContext value="/repo/docs/guide.md">
      <MarkdownRenderer content={`See [it](${href}).`} />
    </TextFileContext>,
  );
  fireEvent.click(container.querySelector("a")!);
  await vi.waitFor(() => expect(useAppStore.getState().previewTarget?.relativePath).toBe(opened));
});

test("only one whole SVG document is a picture", () => {
  // A declaration and one comment may stand before the root, whose tag may be in capitals. A
  // second comment, a missing end tag or a longer tag name is refused.
  const texts = [
    "<?xml ?>\n<!-- a --> <SVG ></svg>\n",
    "<!-- a --><!-- b --><svg></svg>",
    "<svg>",
    "<svgx></svg>",
  ];
  expect(texts.map(isRenderableSvg)).toEqual([true, false, false, false]);
});

/**
 * Static markup runs no effects, so the tests below see just the first output of the component.
 */
const drawn = (svg: string) =>
  renderToStaticMarkup(<SvgPicture svg={svg} alt="" className="" onFail={() => {}} />);

test("every drawing has a frame of its own", () => {
  expect(drawn("<svg><rect/></svg>")).toMatch(/^<iframe\b/);
});

const NAMESPACE = 'xmlns="http://www.w3.org/2000/svg"';
// Only the root gets the namespace, not an inner svg. The letters xmlns= inside a value do not
// count as one, and a > inside quotes does not end the tag, so the namespace on the next line is
// found. A root with a prefix stays as it is.
test.each([
  ["<svg><rect/></svg>", `<svg ${NAMESPACE}><rect/></svg>`],
  ["<!-- a -->\n<svg a='xmlns='><svg/></svg>", `<!-- a -->\n<svg ${NAMESPACE} a='xmlns='><svg/></svg>`],
  [`<svg a='>'\n${NAMESPACE}><svg/></svg>`, `<svg a='>'\n${NAMESPACE}><svg/></svg>`],
  [`<svg:svg xmlns:svg="a"></svg:svg>`, `<svg:svg xmlns:svg="a"></svg:svg>`],
])("the image of %s names the namespace once", (svg, image) => {
  // encodeURIComponent leaves an apostrophe alone, but React escapes it in an attribute, so the
  // expected text needs the same.
  expect(drawn(svg)).toContain(encodeURIComponent(image).replaceAll("'", "&#x27;"));
});
