/*
 * Checks two validators that take unknown input: one for commands and one for the tree that a list
 * of pages forms. Valid sample objects stand at the top, and the tables spread them and change a
 * part, so that a row shows what makes it valid or not. A last check on commands feeds in
 * systematically damaged samples, where the verdict does not matter as long as there is one.
 */
import { validContentCommand } from "@shared/content/content-command";
import { validPageTree } from "@shared/content/page-tree";
import { contentPage } from "@test/support/content";
import { expect, test } from "vitest";

const TRIP = { authority: "zol", authorityId: "a", workspaceId: "b", entity: "trip", recordId: "r" };
/**
 * Library notes hang on a place, so the anchor is the trip reference with another entity. Putting
 * TRIP itself there is one of the refused rows.
 */
const LIBRARY = { anchor: { ...TRIP, entity: "place" }, sourceWorkspaceId: "s", kind: "venue", id: "v" };
const SECTION = { format: "travel-section/1", section: "money", reference: TRIP };
/**
 * Revision 3 decides which save fits: an expected revision of 2 is accepted, and 1 is refused
 * because it would skip a revision.
 */
const VIEW = {
  id: "v",
  revision: 3,
  title: "Open trips",
  authorityId: "a",
  workspaceId: "b",
  modelDigest: "d",
  queryId: "trip:all",
  context: "page",
  filters: { status: ["planning", "booked"] },
  sort: { field: "start_date", direction: "asc" },
  columns: ["name"],
  layout: "table",
};

const create = { type: "create-page", id: "p", parentId: null, title: "Rome", body: "", document: null };
/**
 * Has no id and is still valid, which is how the home page is saved.
 */
const save = { type: "save-page", expectedRevision: 1, title: "Rome", body: "", blocks: ["brief"] };
/**
 * Lacks its date, just as the trash sample lacks its pages and the template its id and title. A
 * test has to add these before the command can be valid.
 */
const booking = { type: "save-booking", id: null, expectedRevision: 0, name: "Hotel", status: "planned" };
const trash = { type: "trash-page", id: "p" };
const place = { type: "place", id: "f", expectedRevision: 1, subjectId: null };
const template = {
  type: "apply-travel-template",
  template: "trip",
  parentId: "t",
  clientId: null,
  fullTrip: true,
};

// Unknown keys do not make a command invalid, neither at the top nor inside source. The body of
// 100,000 letters sits exactly on the limit, at one byte per letter, and 2028 is a leap year, so
// 29 February exists.
test.each<[string, unknown]>([
  ["a new page with keys that nobody names", { ...create, note: {} }],
  ["a page of a record", { ...create, recordBinding: TRIP, source: { kind: "chat", id: "c", more: 1 } }],
  ["a page of a trip's section", { ...create, operational: SECTION, queryViews: [{ id: "v" }] }],
  ["a save of the home page", save],
  ["a stored page", { ...contentPage("p"), type: "save-page", expectedRevision: 1 }],
  ["a body of 100,000 letters", { ...save, body: "a".repeat(100_000) }],
  ["a leap day", { ...booking, date: "2028-02-29" }],
  ["the next revision of a view", { type: "save-view", expectedRevision: 2, view: VIEW }],
  ["a file filed under nothing", place],
  ["a trip with all its pages", { ...template, id: "t1", title: "Rome" }],
  ["a refresh", { type: "refresh" }],
])("accepts %s", (_, command) => {
  expect(validContentCommand(command)).toBe(true);
});

const listed = { id: "p", revision: 1 };

// Lengths of bodies count in bytes: 33,334 euro signs take three bytes each in UTF-8, 100,002 in
// all, and are too many although the letters are few. An absent member and a null one differ as
// well: recordBinding may be left out but not be null, while parentId may be null but not be
// missing.
test.each<[string, unknown]>([
  ["no record", null],
  ["a list", [create]],
  ["an unknown type", { ...create, type: "delete-page" }],
  ["a second home page", { ...create, id: "home" }],
  ["an id without room for endings", { ...create, id: "p".repeat(91) }],
  ["a page without a word on its parent", { ...create, parentId: undefined }],
  ["a null where the member may only be absent", { ...create, recordBinding: null }],
  ["two bindings", { ...create, recordBinding: TRIP, libraryBinding: LIBRARY }],
  ["a section with a record of its own", { ...create, recordBinding: TRIP, operational: SECTION }],
  ["a section of a client", { ...create, operational: { ...SECTION, reference: LIBRARY.anchor } }],
  ["library notes on a trip", { ...create, libraryBinding: { ...LIBRARY, anchor: TRIP } }],
  ["a blank title", { ...create, title: " \n" }],
  ["a revision in words", { ...save, expectedRevision: "1" }],
  ["a block twice", { ...save, blocks: ["brief", "brief"] }],
  ["an unknown block", { ...save, blocks: ["weather"] }],
  ["a body of more than 100,000 bytes", { ...save, body: "€".repeat(33_334) }],
  ["a document that is none", { ...save, document: [{}] }],
  ["30 February", { ...booking, date: "2026-02-30" }],
  ["a month of one digit", { ...booking, date: "2026-2-03" }],
  ["a view that skips a revision", { type: "save-view", expectedRevision: 1, view: VIEW }],
  ["a page to trash twice", { ...trash, expectedPages: [listed, listed] }],
  ["no page to trash", { ...trash, expectedPages: [] }],
  ["an unknown kind of file", { ...place, category: "photo" }],
])("refuses %s", (_, command) => {
  expect(validContentCommand(command)).toBe(false);
});

/**
 * Values that break careless checks: null has the type "object", NaN is a number, { length: 1 }
 * resembles a list, and 1n makes JSON.stringify throw.
 */
const ODD = [undefined, null, 0, Number.NaN, "", "x".repeat(200), true, [], [null], {}, { length: 1 }, 1n];

/** The value with one of its parts, at any depth, replaced by something odd. */
function* distorted(value: unknown): Generator<unknown> {
  // The value itself is replaced first, and its parts after that. For { a: 1 } this gives 12 odd
  // values for the whole and 12 objects with an odd a, 24 in all.
  yield* ODD;
  if (typeof value !== "object" || value === null) return;
  // Builds a new object or array around the changed part, so the sample is never altered and one
  // part is odd at a time. Starting from [] keeps a list a real array.
  for (const [key, part] of Object.entries(value))
    for (const odd of distorted(part))
      yield Object.assign(Array.isArray(value) ? [] : {}, value, { [key]: odd });
}

test("a distorted command is judged, whatever its parts have become", () => {
  const document = [{ id: "a", type: "quote", props: {}, content: [], children: [] }];
  const page = { ...create, document, operational: SECTION, queryViews: [{ id: "v" }], tags: ["rome"] };
  const commands = [
    page,
    { ...create, libraryBinding: LIBRARY },
    { ...template, id: "t1", title: "Rome" },
    { ...trash, expectedPages: [listed] },
    { type: "save-view", expectedRevision: 2, view: VIEW },
    { ...booking, date: "2026-02-28" },
  ];
  // The samples must be valid before they are distorted. Otherwise an early refusal would hide the
  // deeper checks, and the loop would prove little.
  expect(commands.every(validContentCommand)).toBe(true);
  // Either verdict is fine here. What fails is a validator that throws or answers with something
  // other than a boolean.
  for (const command of commands)
    for (const odd of distorted(command)) expect(validContentCommand(odd)).toBeTypeOf("boolean");
});

/**
 * Each page lies under the one before it, so the length is also the depth: chain(3) gives p0 at
 * the top, p1 under p0 and p2 under p1.
 */
const chain = (length: number) =>
  Array.from({ length }, (_, index) =>
    contentPage(`p${index}`, { parentId: index ? `p${index - 1}` : null }),
  );
/**
 * A page whose trashRootId is its own id is the root of what was trashed; the pages below it carry
 * that same id.
 */
const trashed = (trashRootId: string, parentId: string | null = null) => ({ trashRootId, parentId });

// Depth is allowed up to 16 pages. A page in the trash must lie beneath the root it names, and
// that root must be in the trash itself. The 1,201 pages all lie at the top, so their number is
// the reason for the refusal and not their depth.
test.each<[string, unknown, boolean]>([
  ["sixteen pages deep", chain(16), true],
  ["seventeen pages deep", chain(17), false],
  ["a subtree in the trash", [contentPage("a", trashed("a")), contentPage("b", trashed("a", "a"))], true],
  ["a trash root beside it", [contentPage("a", trashed("a")), contentPage("b", trashed("a"))], false],
  ["a trash root outside the trash", [contentPage("a"), contentPage("b", trashed("a", "a"))], false],
  [
    "a page left under a trashed one",
    [contentPage("a", trashed("a")), contentPage("b", { parentId: "a" })],
    false,
  ],
  ["a ring", [contentPage("a", { parentId: "b" }), contentPage("b", { parentId: "a" })], false],
  ["a parent that is gone", [contentPage("a", { parentId: "b" })], false],
  ["one id twice", [contentPage("a"), contentPage("a")], false],
  ["1201 pages", Array.from({ length: 1_201 }, (_, index) => contentPage(`p${index}`)), false],
  ["no list", {}, false],
])("page tree: %s", (_, pages, expected) => {
  expect(validPageTree(pages)).toBe(expected);
});
