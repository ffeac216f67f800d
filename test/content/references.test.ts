import type { PageBlock, PageDocument } from "@shared/content/page-document";
import {
  boundedReferenceDocument,
  referenceBlocks,
  referenceOccurrences,
} from "@shared/content/reference-blocks";
import {
  type ContentReference,
  referenceURL,
  type ShownReference,
  validReference,
  validZolReference,
  zolContentReference,
  zolIdentity,
  zolRecordReference,
} from "@shared/content/workspace-references";
import { expect, test } from "vitest";

const TRIP = {
  authority: "zol",
  authorityId: "a",
  workspaceId: "b c",
  entity: "trip",
  recordId: "r/1",
} as const;
const PAGE = {
  authority: "workspace-content",
  workspaceId: "w",
  itemId: "p",
  targetKind: "page",
  blockId: "",
  revision: 0,
} as const;
const SHOWN: ShownReference = { ...PAGE, label: "Guide", view: "card" };

test.each<[object, boolean]>([
  [TRIP, true],
  [{ ...TRIP, title: "" }, false],
  [{ ...TRIP, entity: "" }, false],
  [{ ...TRIP, recordId: "r".repeat(501) }, false],
])("record reference %#", (reference, expected) => {
  expect(validZolReference(reference)).toBe(expected);
});

const record = zolContentReference(TRIP);

test.each<[object, boolean]>([
  [PAGE, true],
  [{ ...PAGE, authorityId: "", entity: "" }, true],
  [{ ...PAGE, authorityId: "x" }, false],
  [{ ...PAGE, blockId: "b" }, false],
  [{ ...PAGE, targetKind: "section" }, false],
  [{ ...PAGE, targetKind: "section", blockId: "b", revision: 3 }, true],
  [{ ...PAGE, itemId: "../p" }, false],
  [{ ...PAGE, revision: -1 }, false],
  [SHOWN, false],
  [record, true],
  [{ ...record, revision: 1 }, false],
  [{ ...record, targetKind: "page" }, false],
])("reference %#", (reference, expected) => {
  expect(validReference(reference)).toBe(expected);
});

test("a reference inside a page says how it is shown", () => {
  expect(validReference(SHOWN, true)).toBe(true);
  expect(validReference({ ...record, label: "", view: "embed" }, true)).toBe(true);
  expect(validReference({ ...SHOWN, label: "x".repeat(241) }, true)).toBe(false);
  expect(validReference(PAGE, true)).toBe(false);
});

test("a record keeps its identity on the way through a reference", () => {
  expect(zolIdentity(TRIP)).toBe('["a","b c","trip","r/1"]');
  expect(zolRecordReference(record)).toEqual(TRIP);
  expect(() => zolRecordReference(PAGE)).toThrow("invalid reference");
});

test("the text form keeps every id one part of the path", () => {
  expect(referenceURL(record)).toBe("oru-content://zol/a/b%20c/trip/r%2F1");
  expect(referenceURL({ ...record, itemId: "r\ud800" })).toBe("oru-content://zol/a/b%20c/trip/r%EF%BF%BD");
  expect(referenceURL(PAGE)).toBe("oru-content://reference/w/p?kind=page&block=&revision=0");
});

const text = (content: string) => [{ type: "text" as const, text: content, styles: {} }];
const paragraph = (id: string, children: PageBlock[] = []): PageBlock => ({
  id,
  type: "paragraph",
  props: {},
  content: text(id),
  children,
});
const heading = (id: string, level?: 2 | 3): PageBlock => ({
  id,
  type: "heading",
  props: level ? { level } : {},
  content: text(id),
  children: [],
});
const ids = (blocks?: PageBlock[]) => blocks?.map(({ id }) => id).join(" ");

test.each<[ContentReference["targetKind"], string, string | undefined]>([
  ["section", "first", "first a third b"],
  ["section", "third", "third b"],
  ["section", "last", "last plain end"],
  ["section", "plain", "plain end"],
  ["section", "inner", "inner c"],
  ["section", "a", undefined],
  ["block", "c", "c"],
  ["block", "gone", undefined],
  ["page", "", "first a third b last plain end"],
  ["file", "", undefined],
])("a %s reference to '%s' means %s", (targetKind, blockId, expected) => {
  const document = [
    heading("first", 2),
    paragraph("a", [heading("inner", 3), paragraph("c")]),
    heading("third", 3),
    paragraph("b"),
    heading("last", 2),
    heading("plain"),
    paragraph("end"),
  ];
  const reference = { ...PAGE, targetKind, blockId } as ContentReference;
  expect(ids(referenceBlocks(document, reference))).toBe(expected);
});

test("a page's references are found in its children and tables, counted among all inline items", () => {
  const content = [...text("See "), { type: "reference" as const, props: SHOWN }];
  const document: PageDocument = [
    paragraph("top", [{ ...paragraph("child"), type: "quote", content } as PageBlock]),
    {
      id: "table",
      type: "table",
      props: {},
      content: {
        type: "tableContent",
        columnWidths: [],
        rows: [{ cells: [text("A"), { type: "tableCell", props: {}, content }] }],
      },
      children: [],
    },
  ];
  expect(JSON.stringify(referenceOccurrences(document))).toBe(
    JSON.stringify([
      { blockId: "child", ordinal: 1, snippet: "See Guide", target: PAGE },
      { blockId: "table", ordinal: 2, snippet: "ASee Guide", target: PAGE },
    ]),
  );
});

test("a preview keeps the first eighty blocks, and drops what is too long with its children", () => {
  const many = Array.from({ length: 50 }, (_, index) => paragraph(`p${index}`, [paragraph(`c${index}`)]));
  const { document, truncated } = boundedReferenceDocument(many);
  expect([document.length, truncated]).toEqual([40, true]);

  const long = { ...paragraph("long", [paragraph("under")]), content: text("x".repeat(20_000)) } as PageBlock;
  expect(boundedReferenceDocument([long, paragraph("small")])).toEqual({
    document: [paragraph("small")],
    truncated: true,
  });
  expect(boundedReferenceDocument([paragraph("a")]).truncated).toBe(false);
});
