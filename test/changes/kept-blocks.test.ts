import type { PageBlock, PageDocument } from "@shared/content/page-document";
import { referenceURL, type ShownReference } from "@shared/content/workspace-references";
import { createPage } from "@test/support/content-store";
import { expect, it } from "vitest";
import { approvalOf, createReview } from "./review";

const text = (words: string, styles = {}) => ({ type: "text", text: words, styles });
const block = (id: string, content: unknown, fields: object = {}) =>
  ({ id, type: "paragraph", props: {}, content, children: [], ...fields }) as PageBlock;
const item = (id: string, words: string) => block(id, [text(words)], { type: "numberedListItem" });
const cell = (words: string, props = {}) => ({ type: "tableCell", props, content: [text(words)] });
const row = (name: string, price: string) => ({
  cells: [cell(name), cell(price, { textAlignment: "right" })],
});
const table = (...rows: object[]) => ({
  type: "tableContent",
  columnWidths: [200, null],
  headerRows: 1,
  rows: [row("Hotel", "Price"), ...rows],
});

const ana: ShownReference = {
  ...{ authority: "workspace-content", workspaceId: "store", itemId: "ana", targetKind: "page" },
  ...{ blockId: "", revision: 0, label: "Ana", view: "card" },
};
const client: ShownReference = {
  ...{ authority: "zol", authorityId: "zol", workspaceId: "ws", entity: "client", itemId: "rivera" },
  ...{ targetKind: "record", blockId: "", revision: 0, label: "", view: "inline" },
};

const RED = text("nuts", { textColor: "red" });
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
  const { changes, draft, content } = await createReview();
  content.run(createPage("a", page));
  const body = change(page.body);
  const update = { kind: "page", id: "1", action: "update", pageId: "a", body } as const;
  await changes.apply("ws", approvalOf(await draft([update])));
  expect(content.page("a").body).toBe(body);
  return content.page("a").document;
}

it("changes only the words of a page that its new text has changed", async () => {
  const [title, ask, ...others] = DOCUMENT as [PageBlock, PageBlock, ...PageBlock[]];
  const document = await rewritten((body) => body.replace("Lisbon", "Porto").replace("about", "soon about"));
  const words = [text("Ask "), { type: "reference", props: ana }, text(" soon about "), RED];
  expect(document).toEqual([{ ...title, content: [text("Porto")] }, { ...ask, content: words }, ...others]);
});

it("keeps the look of what was moved, and of tables and lists that go on", async () => {
  const [title, ask, empty, client, prices, ...lists] = DOCUMENT as PageBlock[];
  const document = await rewritten((body) => {
    const longer = body.replace("200 |", "250 |\n| Chiado | 90 |").replace("1. Hat", "1. Hat\n2. Glasses");
    const [heading, asking, ...rest] = longer.split("\n\n");
    return [asking, heading, ...rest].join("\n\n");
  });
  const rows = [row("Avenida", "300"), row("Bairro", "250"), row("Chiado", "90")];
  const glasses = { ...item("", "Glasses"), id: expect.any(String) };
  const longerLists = lists.toSpliced(-1, 0, glasses);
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
  const changed = await rewritten((body) => body.replace(/(?<=\n)Breakfast/, "Lunch"), page);
  expect(changed).toEqual(document.with(1, block("late", [text("Lunch", { underline: true })])));
});

it("keeps the cells of a table merged, and the others under their heads", async () => {
  const right = { textAlignment: "right" };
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
  expect(kept.rows.map(({ cells }) => cells.length)).toEqual([3, 3, 3, 3, 3]);
});
