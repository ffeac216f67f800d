/*
 * Checks the rules of an import one by one, without a running service. `source` turns an upload
 * into bytes and a type or throws, the validators answer whether input from outside has the right
 * shape, and `intakeReady` decides whether a batch can be saved. The tests are mostly tables, with
 * values on both sides of a limit.
 */
import { source } from "@main/intake/store/uploaded-file";
import { validFileName, validIntakeDestination, validReview } from "@shared/intake/file-intake";
import { intakeReady } from "@shared/intake/item-rules";
import { expect, test } from "vitest";

const file = (name: string, bytes: string | Uint8Array) => ({
  name,
  contentBase64: Buffer.from(bytes as string).toString("base64"),
});

test("tells a document's type by its name and its first bytes", () => {
  const WEBP = "RIFF1234WEBP";
  // Name and content have to agree, or the type is empty: JPEG bytes named ".png" have none, nor
  // has a PDF with a space before its header. Text must be non-empty UTF-8 without a null byte,
  // which 0xff alone isn't. Upper case in the extension doesn't matter.
  const types: [name: string, bytes: string | Buffer, mime: string][] = [
    ["Report.PDF", "%PDF-1.7", "application/pdf"],
    ["a.pdf", "", ""],
    ["a.pdf", " %PDF-1.7", ""],
    ["a.webp", WEBP, "image/webp"],
    ["a.jpeg", Buffer.from("ffd8ffe0", "hex"), "image/jpeg"],
    ["a.png", Buffer.from("ffd8ffe0", "hex"), ""],
    ["a.txt", "é", "text/plain"],
    ["a.txt", "", ""],
    ["a.txt", "a\0", ""],
    ["a.eml", Buffer.from([0xff]), ""],
    ["a.rtf", "{\\rtf", ""],
  ];
  for (const [name, bytes, mime] of types)
    expect([name, source(file(name, bytes)).mime]).toEqual([name, mime]);
});

test("refuses a file that is malformed or too large", () => {
  // 20 × 1,048,576 bytes is the largest size that passes; the list below has one byte more.
  const largest = file("a.txt", Buffer.alloc(20_971_520, "a"));
  expect(source(largest).bytes).toHaveLength(20_971_520);
  // The strings are base64 that a lenient decoder would take: without padding, with a line break
  // or a space, in the URL alphabet. "YR==" decodes to "a" just as "YQ==" does, but has a leftover
  // bit set, so one content would have two spellings.
  const refused = [
    null,
    file(" ", "a"),
    file("a.txt", Buffer.alloc(20_971_521, "a")),
    ...["YQ", "YQ==\n", "Y Q==", "__8=", "YR==", 7].map((contentBase64) => ({
      name: "a.txt",
      contentBase64,
    })),
  ];
  for (const input of refused)
    expect(() => source(input as never)).toThrow(expect.objectContaining({ code: "invalid" }));
});

test("checks names, destinations and decisions", () => {
  // Of the seven, 180 characters pass. One more, blanks, either slash and control characters up to
  // 0x7f don't.
  expect(["a".repeat(180), "a".repeat(181), "  ", "a/b", "a\\b", "a\tb", "a\x7f"].map(validFileName)).toEqual(
    [true, ...Array(6).fill(false)],
  );
  const page = { kind: "page", pageId: "a", title: "" };
  const reference = { authority: "zol", authorityId: "a", workspaceId: "w", entity: "trip", recordId: "t" };
  const record = { kind: "shared", reference, revision: "1", title: "" };
  // An unknown property is allowed on the destination itself, but not within a record's reference,
  // as the refused ones show.
  expect([page, record, { ...page, more: 1 }].map(validIntakeDestination)).toEqual([true, true, true]);
  const refused = [
    { ...page, pageId: "a".repeat(101) },
    { ...page, pageId: "a.b" },
    { ...page, title: "a".repeat(1_001) },
    { ...record, reference: { ...reference, more: 1 } },
    { ...record, revision: 1 },
  ];
  for (const destination of refused) expect(validIntakeDestination(destination)).toBe(false);

  const edit = {
    id: "i",
    name: "n",
    category: "other",
    destination: null,
    links: [],
    skipped: false,
    reuse: false,
  };
  expect(validReview(edit)).toBe(true);
  // Each change breaks an otherwise valid edit in one place: eleven links, an unknown category, a
  // blank name, and 0 where a boolean is due.
  for (const change of [
    { links: Array(11).fill(page) },
    { category: "letter" },
    { name: " " },
    { skipped: 0 },
  ])
    expect(validReview({ ...edit, ...change })).toBe(false);
});

test("a batch is ready when everything in it is decided", () => {
  const page = { kind: "private", pageId: "a", title: "" } as const;
  const item = {
    name: "a.pdf",
    mime: "application/pdf",
    status: "review",
    skipped: false,
    destination: page,
    duplicate: null,
    reuse: false,
  } as const;
  const record = { ...item, destination: { kind: "shared" } as never };
  // Empty on purpose: that there is a duplicate counts, not what it says.
  const duplicate = {} as never;
  // A skipped document needs no type, yet one that isn't skipped must remain. A duplicate in the
  // records holds up a shared destination until the user agrees to reuse it. A private duplicate
  // holds up a private destination, but not a shared one.
  const cases: [items: Parameters<typeof intakeReady>[0], isReady: boolean][] = [
    [[item], true],
    [[item, { ...item, skipped: true, mime: "" }], true],
    [[{ ...item, skipped: true }], false],
    [[{ ...item, status: "saved" }], false],
    [[item, { ...item, status: "reading" }], false],
    [[item, { ...item, mime: "" }], false],
    [[item, { ...item, destination: null }], false],
    [[{ ...record, duplicate }], false],
    [[{ ...record, duplicate, reuse: true }], true],
    [[{ ...record, privateDuplicateId: "f" }], true],
    [[{ ...item, privateDuplicateId: "f" }], false],
  ];
  // The index is compared too, so that a failure names its row.
  for (const [index, [items, isReady]] of cases.entries())
    expect([index, intakeReady(items)]).toEqual([index, isReady]);
});
