import { isUntouchedClientNotesScaffold } from "@shared/content/client-scaffold";
import type { PageBlock } from "@shared/content/page-document";
import { recordPageExcerpt } from "@shared/content/record-excerpt";
import { buildTravelPages } from "@shared/content/travel-pages";
import type { ContentPage } from "@shared/content/types";
import { t } from "@shared/i18n/translate";
import { contentPage } from "@test/support/content";
import { describe, expect, test } from "vitest";

let count = 0;
const block = (
  type: "paragraph" | "heading" | "quote" | "codeBlock",
  text: string,
  children: PageBlock[] = [],
) =>
  ({
    id: `b${count++}`,
    type,
    props: {},
    content: text ? [{ type: "text", text, styles: {} }] : [],
    children,
  }) as PageBlock;

const excerpt = (fields: Partial<ContentPage>) => recordPageExcerpt(contentPage("p", fields), t);

const [client] = buildTravelPages(
  { id: "c", parentId: null, template: "client", title: "Rivera", fullTrip: false },
  "store",
  1,
  t,
);

describe("the beginning of what was written", () => {
  test("only holds running text, of every level", () => {
    const document = [
      block("heading", "Heading", [block("paragraph", "Under  the\nheading")]),
      block("codeBlock", "code", [block("paragraph", "in code")]),
      block("quote", "Quoted"),
      {
        ...block("paragraph", ""),
        content: [
          { type: "text", text: "A ", styles: {} },
          {
            type: "link",
            href: "https://example.com",
            content: [{ type: "text", text: "link", styles: {} }],
          },
        ],
      } as PageBlock,
    ];
    expect(excerpt({ document })).toBe("Under the heading Quoted A link");
    const source = { kind: "template", id: "blueprint/agency/3/client" } as const;
    expect(excerpt({ document, source })).toBe("Under the heading A link");
  });

  test("of a plain text leaves out headings, quotes and fences", () => {
    expect(excerpt({ body: "# Title\n\n> quoted\n one\n```\ntwo" })).toBe("one two");
  });

  test.each([
    ["a".repeat(240), "a".repeat(240)],
    ["a".repeat(300), `${"a".repeat(237)}…`],
    [`${"a".repeat(236)} ${"b".repeat(50)}`, `${"a".repeat(236)}…`],
    [`${"a".repeat(236)}😀${"b".repeat(50)}`, `${"a".repeat(236)}…`],
  ])("is cut to size: %s", (text, expected) => {
    expect(excerpt({ document: [block("paragraph", text)] })).toBe(expected);
  });

  test("is empty while only the template stands there, in the trash, and without a readable file", () => {
    expect(recordPageExcerpt(client, t)).toBe("");
    expect(excerpt({ body: "Text", trashRootId: "p" })).toBe("");
    expect(excerpt({ body: "Text", fileState: "conflict" })).toBe("");
  });
});

test("a client's page is untouched until something is written, not by an empty line", () => {
  const withBlock = (added: PageBlock) =>
    isUntouchedClientNotesScaffold({ ...client, document: [...client.document!, added] }, t);
  expect(isUntouchedClientNotesScaffold(client, t)).toBe(true);
  expect(withBlock(block("paragraph", ""))).toBe(true);
  expect(withBlock(block("paragraph", "Likes trains"))).toBe(false);
  expect(withBlock(block("heading", "Trains"))).toBe(false);
  expect(withBlock(block("paragraph", "", [block("paragraph", "")]))).toBe(false);

  const blueprint = {
    document: [block("heading", "Brief"), block("quote", "Add the context your team needs.")],
    source: { kind: "template", id: "blueprint/agency/3/client" } as const,
  };
  expect(isUntouchedClientNotesScaffold(blueprint, t)).toBe(true);
  const child = { kind: "template", id: "blueprint/agency/3/client/children" } as const;
  expect(isUntouchedClientNotesScaffold({ ...blueprint, source: child }, t)).toBe(false);
});
