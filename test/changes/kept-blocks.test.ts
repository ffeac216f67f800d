/*
 * Checks that a page's blocks survive when an approved change hands over nothing but new text.
 * Blocks hold what the text cannot show: ids, colours, alignment, indentation, card views. The
 * tests store a page as blocks together with its text, draft an update that carries a body alone,
 * apply it under an approval and compare the resulting blocks with the old ones. Small builders
 * make blocks, rows and mentions, so an expected result can reuse the very objects that went in.
 * Longer tables of cases run together, a page per case, within a single approval.
 */
import type { PageBlock, PageDocument } from "@shared/content/page-document";
import {
  referenceURL,
  type ShownReference,
  shownInline,
  zolContentReference,
} from "@shared/content/workspace-references";
import { writtenDocument } from "@shared/markdown/written-document";
import { createPage } from "@test/support/content-store";
import { expect, it } from "vitest";
import { approvalOf, createReview, newPage } from "./review";

const text = (words: string, styles = {}) => ({ type: "text", text: words, styles });
/**
 * The fields come last in the spread, so they can replace the paragraph type, the empty props and
 * the empty children. The cast lets tests pass content of whatever shape.
 */
const block = (id: string, content: unknown, fields: object = {}) =>
  ({ id, type: "paragraph", props: {}, content, children: [], ...fields }) as PageBlock;
const item = (id: string, words: string) => block(id, [text(words)], { type: "numberedListItem" });
const cell = (words: string, props = {}) => ({ type: "tableCell", props, content: [text(words)] });
/**
 * The price is aligned to the right, which the Markdown tables here do not say. A row that keeps
 * or gains this alignment must therefore have it from the old blocks.
 */
const row = (name: string, price: string) => ({
  cells: [cell(name), cell(price, { textAlignment: "right" })],
});
/**
 * The head row is always put in front, so table() without rows gives a table of just Hotel and
 * Price.
 */
const table = (...rows: object[]) => ({
  type: "tableContent",
  columnWidths: [200, null],
  headerRows: 1,
  rows: [row("Hotel", "Price"), ...rows],
});

/**
 * The card view appears nowhere in the text. A mention that still has it was kept from the old
 * page, while one read afresh from text is expected to be inline.
 */
const ana: ShownReference = {
  ...{ authority: "workspace-content", workspaceId: "store", itemId: "ana", targetKind: "page" },
  ...{ blockId: "", revision: 0, label: "Ana", view: "card" },
};
/**
 * With an empty label, a mention leaves only the spaces around it: "For " followed by nothing and
 * then " (address)" gives the two spaces of "For  (" in the text.
 */
const client: ShownReference = {
  ...{ authority: "zol", authorityId: "zol", workspaceId: "ws", entity: "client", itemId: "rivera" },
  ...{ targetKind: "record", blockId: "", revision: 0, label: "", view: "inline" },
};

const RED = text("nuts", { textColor: "red" });
/**
 * The blocks hold more than their text tells. "and friends" is a child of the line above it but is
 * written flush left, the empty block after the question leaves no trace, and the one between the
 * two lists shows only as extra blank lines.
 */
const DOCUMENT: PageDocument = [
  block("title", [text("Lisbon")], { type: "heading", props: { level: 2, textColor: "blue" } }),
  block("ask", [text("Ask "), { type: "reference", props: ana }, text(" about "), RED]),
  block("empty", []),
  block("for", [text("For "), { type: "reference", props: client }], {
    children: [block("below", [text("and friends", { underline: true })])],
  }),
  block("prices", table(row("Avenida", "300"), row("Bairro", "200")), { type: "table" }),
  item("tickets", "Tickets"),
  block("between", []),
  item("hat", "Hat"),
  block("end", []),
];
/** As the page's editor writes it. */
const BODY = `## Lisbon

Ask Ana (${referenceURL(ana)}) about nuts

For  (${referenceURL(client)})

and friends

| Hotel | Price |
| ----- | ----- |
| Avenida | 300 |
| Bairro | 200 |

1. Tickets



1. Hat
`;

/** The page's blocks once a change of its text was approved. */
async function rewritten(
  change: (body: string) => string,
  page = { document: DOCUMENT, body: BODY },
): Promise<PageDocument | null> {
  // A new review for each call keeps pages apart, so a test can call this twice and use the page
  // id "a" both times.
  const { changes, draft, content } = await createReview();
  content.run(createPage("a", page));
  const body = change(page.body);
  const update = { kind: "page", id: "1", action: "update", pageId: "a", body } as const;
  await changes.apply("ws", approvalOf(await draft([update])));
  // The new text is stored exactly as given, not written again from the blocks. The bodies passed
  // in here keep whatever addresses they had.
  expect(content.page("a").body).toBe(body);
  return content.page("a").document;
}

it("changes only the words of a page that its new text has changed", async () => {
  const [title, ask, ...others] = DOCUMENT as [PageBlock, PageBlock, ...PageBlock[]];
  const document = await rewritten((body) => body.replace("Lisbon", "Porto").replace("about", "soon about"));
  // The new word joins the plain piece it was typed into, turning " about " into " soon about ".
  // The mention before it and the red piece after it stay separate items.
  const words = [text("Ask "), { type: "reference", props: ana }, text(" soon about "), RED];
  expect(document).toEqual([{ ...title, content: [text("Porto")] }, { ...ask, content: words }, ...others]);
});

it("keeps the look of what was moved, and of tables and lists that go on", async () => {
  const [title, ask, empty, client, prices, ...lists] = DOCUMENT as PageBlock[];
  const document = await rewritten((body) => {
    // Changing 200 to 250 and adding a row in one go tests that the row for Bairro is still
    // recognised and that the new row for Chiado takes over the right alignment of its column.
    const longer = body.replace("200 |", "250 |\n| Chiado | 90 |").replace("1. Hat", "1. Hat\n2. Glasses");
    // The first two pieces are the heading and the question, and they swap places. The extra blank
    // lines between the lists survive, because splitting yields an empty piece there that joining
    // puts back.
    const [heading, asking, ...rest] = longer.split("\n\n");
    return [asking, heading, ...rest].join("\n\n");
  });
  const rows = [row("Avenida", "300"), row("Bairro", "250"), row("Chiado", "90")];
  const glasses = { ...item("", "Glasses"), id: expect.any(String) };
  // The lists end with an empty block, so -1 places the new item right after "Hat" and before that
  // block. Its id is made during the change, hence any string will do.
  const longerLists = lists.toSpliced(-1, 0, glasses);
  // The empty block moves up with the question it stood below, rather than staying under the
  // heading.
  expect(document).toEqual([
    ask,
    empty,
    title,
    client,
    { ...prices, content: table(...rows) },
    ...longerLists,
  ]);
});

it("tells lines with the same words apart by their places", async () => {
  const document = ["early", "late", "never"].map((id) =>
    block(id, [text("Breakfast", { underline: true })]),
  );
  const page = { document, body: "Breakfast\n\nBreakfast\n\nBreakfast\n" };
  // The lookbehind skips the first "Breakfast", which has no line break before it, and without a
  // global flag only the second is replaced. The block "late" must change, while its equal
  // neighbours keep their ids.
  const changed = await rewritten((body) => body.replace(/(?<=\n)Breakfast/, "Lunch"), page);
  expect(changed).toEqual(document.with(1, block("late", [text("Lunch", { underline: true })])));
});

it("keeps the cells of a table merged, and the others under their heads", async () => {
  const right = { textAlignment: "right" };
  // A merged cell takes up its place in the text but not in the blocks. "Monday" spans two rows,
  // so the row for Bairro has two cells here and an empty first cell in the text; the row counts
  // are 3, 3, 2 and 2.
  const content = (price: string) => ({
    ...table(),
    columnWidths: [null, null, null],
    rows: [
      { cells: [cell("Day"), cell("Hotel"), cell("Price", right)] },
      { cells: [cell("Monday", { rowspan: 2 }), cell("Avenida"), cell(price, right)] },
      { cells: [cell("Bairro"), cell("200", right)] },
      { cells: [cell("Both by the river", { colspan: 2 }), cell("500", right)] },
    ],
  });
  const body = `| Day | Hotel | Price |
| --- | --- | --- |
| Monday | Avenida | 300 |
| | Bairro | 200 |
| Both by the river | | 500 |
`;
  const page = { document: [block("a", content("300"), { type: "table" })], body };
  const changed = await rewritten((text) => text.replace("300", "310"), page);
  expect(changed).toEqual([block("a", content("310"), { type: "table" })]);
  const longer = await rewritten((text) => `${text}| Tuesday | Chiado | 90 |\n`, page);
  const [{ content: kept }] = longer as [PageBlock & { type: "table" }];
  // Once a row is added, the rows have three cells each instead of 3, 3, 2 and 2, so 200 and 500
  // still stand under Price and do not slide to the left.
  expect(kept.rows.map(({ cells }) => cells.length)).toEqual([3, 3, 3, 3, 3]);
});

const line = (id: string, words: string, fields = {}) => block(id, [text(words)], fields);
const heading = (id: string, words: string, look = {}) =>
  line(id, words, { type: "heading", props: { level: 2, ...look } });
const mention = (props: ShownReference) => ({ type: "reference", props });
/**
 * Stands for a block that the change creates: everything is compared except the id, which cannot
 * be known beforehand.
 */
const added = (kept: PageBlock) => ({ ...kept, id: expect.any(String) });

const NOTE = line("note", "With a knife.");
/**
 * The note is a child of the step, yet the text below writes it flush left. Only the old blocks
 * and the numbering that goes on with 2 tell where lines around it belong.
 */
const OPEN = { ...item("open", "Open the box"), children: [NOTE] } as PageBlock;
const [TAKE, CLEAN, DONE] = [item("take", "Take it out"), item("clean", "Clean it"), line("done", "Done.")];
const STEPS = [OPEN, TAKE, CLEAN, DONE];
const STEPS_BODY = "1. Open the box\n\nWith a knife.\n\n2. Take it out\n3. Clean it\n\nDone.\n";

const FRUIT = [item("c", "Cherry"), item("a", "Apple"), item("b", "Banana")] as const;
const UNDER_EMPTY = block("empty", [], { children: [NOTE] });

const GRAY = { backgroundColor: "gray" };
const total = { cells: [cell("Total", GRAY), cell("300", { ...GRAY, textAlignment: "right" })] };
const priceTable = (...rows: object[]) => block("t", table(...rows), { type: "table" });

const ASK = block("ask", [text("Ask "), mention(ana), text(" about "), RED]);
const BOOK = block("book", [text("For "), mention(client), text(" we book early.")]);
/**
 * Both rows of a table made with this can have the same nameless client, so after the addresses
 * are gone only the price and the place tell them apart.
 */
const clientRow = (price: string) => ({
  cells: [{ type: "tableCell", props: {}, content: [mention(client)] }, cell(price)],
});

const part = (id: string, name: string) => block(id, [text(name, { bold: true })]);
/**
 * "Evening" is a child of this step, though in the text it looks just like "Morning", which stands
 * on its own. The list has a second "Tea" as well, so words alone do not identify the step.
 */
const TEA = { ...item("tea", "Tea"), children: [part("evening", "Evening")] } as PageBlock;
const DAY = [
  part("morning", "Morning"),
  TEA,
  item("rest", "Rest"),
  item("more", "Tea"),
  item("out", "Dinner"),
];

/** What a page was, its text before and after, and what it becomes. */
type Case = [title: string, old: PageBlock[], body: string, newBody: string, blocks: unknown[]];

/**
 * Numbers in headings count in one case and not in the next. "11. Mai" is new between 10 and 12,
 * which keep their colours; but when "2. Food" is put in front, "3. Rooms" is the old "2. Rooms"
 * and not the old "3. Costs". Mentions without an address are matched by name or by the gap they
 * leave, yet "Anabel" must not count as a mention of Ana, so that line becomes plain text.
 */
const LINES: Case[] = [
  [
    "days with their numbers",
    [heading("10", "10. Mai", { textColor: "red" }), heading("12", "12. Mai", { textColor: "blue" })],
    "## 10. Mai\n\n## 12. Mai\n",
    "## 10. Mai\n\n## 11. Mai\n\n## 12. Mai\n",
    [
      heading("10", "10. Mai", { textColor: "red" }),
      added(heading("", "11. Mai")),
      heading("12", "12. Mai", { textColor: "blue" }),
    ],
  ],
  [
    "numbered sections that get other numbers",
    [heading("rooms", "2. Rooms", { textColor: "red" }), heading("costs", "3. Costs", { textColor: "blue" })],
    "## 2. Rooms\n\n## 3. Costs\n",
    "## 2. Food\n\n## 3. Rooms\n\n## 4. Costs\n",
    [
      added(heading("", "2. Food")),
      heading("rooms", "3. Rooms", { textColor: "red" }),
      heading("costs", "4. Costs", { textColor: "blue" }),
    ],
  ],
  [
    "a client without a name in a line that has changed",
    [BOOK],
    "For  we book early.\n",
    "For  we book late.\n",
    [block("book", [text("For "), mention(client), text(" we book late.")])],
  ],
  [
    "the colours of a total",
    [priceTable(row("Avenida", "300"), total)],
    "| Hotel | Price |\n| --- | --- |\n| Avenida | 300 |\n| Total | 300 |\n",
    "| Hotel | Price |\n| --- | --- |\n| Avenida | 300 |\n| Bairro | 0 |\n| Total | 300 |\n",
    [priceTable(row("Avenida", "300"), row("Bairro", "0"), total)],
  ],
  [
    "mentions without their addresses",
    [ASK, BOOK, priceTable(clientRow("300"), clientRow("200"))],
    `Ask Ana (${referenceURL(ana)}) about nuts

For  (${referenceURL(client)}) we book early.

| Hotel | Price |
| --- | --- |
| (${referenceURL(client)}) | 300 |
| (${referenceURL(client)}) | 200 |
`,
    "Ask Ana about nuts\n\nFor we book early.\n\n| Hotel | Price |\n| --- | --- |\n| | 310 |\n| | 200 |\n",
    [ASK, BOOK, priceTable(clientRow("310"), clientRow("200"))],
  ],
  [
    "names of mentions in lines that have changed",
    [ASK, block("by", [mention(ana), text(" comes by")])],
    `Ask Ana (${referenceURL(ana)}) about nuts\n\nAna (${referenceURL(ana)}) comes by\n`,
    "Soon ask Ana about nuts\n\nAnabel comes by\n",
    [
      { ...ASK, content: [text("Soon ask "), mention(ana), text(" about "), RED] },
      line("by", "Anabel comes by"),
    ],
  ],
  [
    "a block that is two in its text",
    [line("tip", "<!-- Tip -->\nMind the glass."), DONE],
    "<!-- Tip -->\\\nMind the glass.\n\nDone.\n",
    "<!-- Tip -->\\\nMind the glass.\n\nAll done.\n",
    [line("tip", "<!-- Tip -->\nMind the glass."), line("done", "All done.")],
  ],
];

/**
 * Numbers decide how far out a list item stands. After the indented note, "2. Look in" carries on
 * from step 1 and joins the outer list, whereas "1. Cut" starts again and becomes a child of the
 * step. A paragraph between two steps breaks the list, so the step after it gets a start of 2 to
 * keep its number; the step following that one needs none.
 */
const INDENTS_AND_NUMBERS: Case[] = [
  [
    "a bold line below a step, among others above some",
    [part("early", "Morning"), heading("day", "Saturday"), ...DAY],
    "**Morning**\n\n## Saturday\n\n**Morning**\n\n1. Tea\n\n**Evening**\n\n2. Rest\n3. Tea\n4. Dinner\n",
    "**Morning**\n\n## Sunday\n\n**Morning**\n\n1. Tea\n\n**Evening**\n\n2. Rest\n3. Tea\n4. Dinner\n",
    [part("early", "Morning"), heading("day", "Sunday"), ...DAY],
  ],
  [
    "a step below an indented note goes on with the list",
    STEPS,
    STEPS_BODY,
    STEPS_BODY.replace("2. Take it out\n3.", "2. Look in\n3. Take them out\n4."),
    [OPEN, added(item("", "Look in")), item("take", "Take them out"), CLEAN, DONE],
  ],
  [
    "a list below an indented note stays there, and a line between two steps stands as far out as they do",
    STEPS,
    STEPS_BODY,
    STEPS_BODY.replace("2. Take", "1. Cut\n2. Lift\n\nMind the glass.\n\n2. Take"),
    [
      { ...OPEN, children: [NOTE, added(item("", "Cut")), added(item("", "Lift"))] },
      added(line("", "Mind the glass.")),
      { ...TAKE, props: { start: 2 } },
      CLEAN,
      DONE,
    ],
  ],
  [
    "a section below an indented note is none of the step",
    [OPEN],
    "1. Open the box\n\nWith a knife.\n",
    "1. Open the box\n\nWith a knife.\n\n## Next\n\nDone.\n",
    [OPEN, added(heading("", "Next")), added(DONE)],
  ],
  [
    "a list that goes on below a new line",
    [TAKE, CLEAN, DONE],
    "1. Take it out\n2. Clean it\n\nDone.\n",
    "1. Take it out\n\nMind the glass.\n\n2. Clean it\n\nDone.\n",
    [TAKE, added(line("", "Mind the glass.")), { ...CLEAN, props: { start: 2 } }, DONE],
  ],
];

/**
 * The new texts have no extra blank lines, but the empty blocks must remain. After sorting, the
 * empty block stays below the whole list instead of following "Banana", the item it used to stand
 * under. The exception is a page that is nothing but an empty block: its first words leave no
 * empty block beside them.
 */
const EMPTY_LINES: Case[] = [
  [
    "the empty line below a sorted list",
    [...FRUIT, block("empty", []), DONE],
    "1. Cherry\n2. Apple\n3. Banana\n\n\n\nDone.\n",
    "1. Apple\n2. Banana\n3. Cherry\n\nDone.\n",
    [FRUIT[1], FRUIT[2], FRUIT[0], block("empty", []), DONE],
  ],
  [
    "an empty line with an indented one",
    [TAKE, UNDER_EMPTY, DONE],
    "1. Take it out\n\n\n\nWith a knife.\n\nDone.\n",
    "1. Take it out\n\nMind the glass.\n\nWith a knife.\n\nAll done.\n",
    [TAKE, added(line("", "Mind the glass.")), UNDER_EMPTY, line("done", "All done.")],
  ],
  [
    "a list with an indented note above an empty line",
    [TAKE, OPEN, block("empty", []), DONE],
    "1. Take it out\n2. Open the box\n\nWith a knife.\n\n\n\nDone.\n",
    "1. Open the box\n\nWith a knife.\n\n2. Take it out\n3. Clean it\n\nDone.\n",
    [OPEN, TAKE, added(item("", "Clean it")), block("empty", []), DONE],
  ],
  [
    "the empty line below what was taken out",
    [heading("box", "The box"), NOTE, block("empty", []), DONE],
    "## The box\n\nWith a knife.\n\n\n\nDone.\n",
    "## The box\n\nDone.\n",
    [heading("box", "The box"), block("empty", []), DONE],
  ],
  ["the first words of an empty page", [block("empty", [])], "\n", "Done.\n", [added(DONE)]],
];

const CASES = [...LINES, ...INDENTS_AND_NUMBERS, ...EMPTY_LINES];

it("keeps what a new text leaves alone, and gives what is new its place", async () => {
  const { changes, draft, content } = await createReview();
  for (const [index, [, document, body]] of CASES.entries())
    content.run(createPage(`page-${index}`, { document, body }));
  // The index ties a case to its page and to its update, and later to its result, so the order of
  // the cases must stay the same throughout.
  const updates = CASES.map(
    ([, , , body], index) =>
      ({ kind: "page", id: `${index}`, action: "update", pageId: `page-${index}`, body }) as const,
  );
  await changes.apply("ws", approvalOf(await draft(updates)));
  // The title goes into both sides of the comparison so that a failure shows which case it belongs
  // to.
  const results = CASES.map(([title], index) => [title, content.page(`page-${index}`).document]);
  expect(results).toEqual(CASES.map(([title, , , , blocks]) => [title, blocks]));
});

it("keeps whom a page mentions, though each new text leaves out the address", async () => {
  const { changes, draft, content } = await createReview();
  const tom = { ...client, itemId: "tom" };
  const call = (id: string, ...words: unknown[]) => block(id, [text("Call "), ...words]);
  // The first two lines read the same once their addresses are gone, as neither mention has a
  // name. Only their places tell one client from the other.
  const document = [call("a", mention(client)), call("b", mention(tom)), call("c", mention(ana))];
  content.run(createPage("a", { document, body: writtenDocument(document) }));
  // The current text is read anew on every call, so the second rewrite builds on what the first
  // one stored.
  async function rewrite(change: (body: string) => string): Promise<void> {
    // What an agent reads, without the addresses.
    const body = change(content.page("a").body.replace(/ ?\(oru-content:[^)]*\)/g, ""));
    await changes.apply(
      "ws",
      approvalOf(await draft([{ kind: "page", id: "1", action: "update", pageId: "a", body }])),
    );
  }
  // The nameless mention sits between the two spaces of "Call  soon", which is why the result has
  // "Call " before it and " soon" after it. Only the first line is changed.
  await rewrite((body) => body.replace("Call ", "Call  soon"));
  await rewrite((body) => `${body}\nThen rest.\n`);
  const [first, ...others] = content.page("a").document ?? [];
  expect(first?.content).toEqual([text("Call "), mention(client), text(" soon")]);
  // The slice leaves out the line added at the end, whose id is not known.
  expect(others.slice(0, 2)).toEqual(document.slice(1));
  // The text handed in had no addresses, so this one must have been written back from the mention
  // that was kept.
  expect(content.page("a").body).toContain(referenceURL(ana));
});

it("knows whom a new text mentions from the workspace's pages, also by name", async () => {
  const { changes, draft, content, service } = await createReview();
  const rivera = shownInline(zolContentReference(service.reference("client", "client-rivera")), "");
  const document = [block("call", [text("Call "), mention(rivera), text(" soon")]), ASK];
  content.run(createPage("notes", { document, body: writtenDocument(document) }));
  // From here on, client is the address in brackets as text and no longer the reference declared
  // at the top.
  const [client, page] = [rivera, ana].map((target) => `(${referenceURL(target)})`);
  // Pairs a line of text with the items it should become. One or two spaces before the address
  // give the same result, a name right before it is taken into the mention even when bold, and the
  // space between "与" and the address is dropped.
  const lines = [
    [`Meeting with  ${client}`, [text("Meeting with "), mention(rivera)]],
    [`Meeting with ${client}`, [text("Meeting with "), mention(rivera)]],
    [`Meeting with Rivera family ${client} at 9`, [text("Meeting with "), mention(rivera), text(" at 9")]],
    [`**Rivera family** ${client}`, [mention(rivera)]],
    [`与 ${client}会面`, [text("与"), mention(rivera), text("会面")]],
    [`Ask Ana ${page}`, [text("Ask "), mention({ ...ana, view: "inline" })]],
  ] as const;
  const agenda = lines.map(([line]) => line).join("\n\n");
  // The dot stops at the line's end, so only the call is reworded and the question about Ana stays
  // as it was.
  const reworded = content.page("notes").body.replace(/Call .*soon/, `Soon call Rivera family ${client}`);
  const update = { kind: "page", id: "1", action: "update", pageId: "notes", body: reworded } as const;
  // The new page and the reworded one go through in the same approval, which covers mentions in
  // fresh blocks as well as in kept ones.
  await changes.apply("ws", approvalOf(await draft([newPage("agenda", { body: agenda })], [update])));
  expect(content.page("agenda").document?.map((line) => line.content)).toEqual(
    lines.map(([, items]) => items),
  );
  expect(content.page("notes").document).toEqual([block("call", [text("Soon call "), mention(rivera)]), ASK]);
});
