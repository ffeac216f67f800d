/*
 * Checks what a record's notebook shows: the page it opens on, the other documents, and the files
 * that belong to them. Small page trees go through one helper that reduces the result to ids.
 * Pages are tied to the record by their parents, and template ids mark the ones with a special
 * part.
 */
import { notebookContents } from "@renderer/record-pages/notebook/notebook-contents";
import { buildTravelPages } from "@shared/content/travel-pages";
import type { ContentItem, ContentPage } from "@shared/content/types";
import { t } from "@shared/i18n/translate";
import { contentItem, contentPage } from "@test/support/content";
import { recordReference } from "@test/support/records/records";
import { expect, test } from "vitest";

const root = contentPage("root", { recordBinding: recordReference("trip", "t") });
const template = (id: string) => ({ kind: "template" as const, id });
const notes = contentPage("notes", { parentId: "root", source: template("trip-notebook/1/advisor-notes") });
const decisions = contentPage("decisions", {
  parentId: "root",
  source: template("builtin-travel/1/decisions"),
});
/**
 * Sits two levels below the root, so it is found only if the whole tree is followed.
 */
const deep = contentPage("deep", { parentId: "decisions" });

/**
 * The first page passed must be the record's own page, since it is handed on as the root.
 * Selection and items are optional because most cases depend on the pages alone.
 */
function contents(
  pages: ContentPage[],
  { items = [] as ContentItem[], selected = null as string | null } = {},
) {
  const [first] = pages as [ContentPage];
  const { active, notes, documents, files, isUntouched } = notebookContents(
    { pages, items },
    first,
    selected,
    t,
  );
  const ids = (list: { id: string }[]) => list.map(({ id }) => id);
  return { active: active?.id, notes: notes?.id, documents: ids(documents), files: ids(files), isUntouched };
}

// The columns are the pages, the page opened and the documents listed beside it. The opened page
// isn't repeated in that list, and an empty root is left out until it has a body. With the notes
// page in the trash and no decisions page, nothing is opened.
test.each<[string, ContentPage[], string | undefined, string[]]>([
  ["opens on its notes page", [root, decisions, deep, notes], "notes", ["decisions", "deep"]],
  ["of an older trip opens on its decisions", [root, decisions, deep], "decisions", ["deep"]],
  [
    "has no place to write while that page is in the trash",
    [root, { ...notes, trashRootId: "notes" }],
    undefined,
    [],
  ],
  [
    "lists the trip's own page once something stands there",
    [{ ...root, body: "Text" }, notes],
    "notes",
    ["root"],
  ],
  [
    "leaves out what belongs to nothing or to another record",
    [root, notes, contentPage("other")],
    "notes",
    [],
  ],
])("the notebook of a trip %s", (_, pages, active, documents) => {
  expect(contents(pages)).toMatchObject({ active, documents });
});

test("what the user opened shows as soon as it is there", () => {
  // The selected page is not in the list yet, so the notes page is shown instead of nothing.
  expect(contents([root, notes], { selected: "deep" }).active).toBe("notes");
  expect(contents([root, notes, decisions, deep], { selected: "deep" }).active).toBe("deep");
});

// A file counts through its subject or through a related page: "found again" has a foreign subject
// but relates to "notes". Being trashed or still unplaced rules an item out.
test("only files that were placed on one of its pages count", () => {
  const placed = (id: string, fields: Partial<ContentItem>) =>
    contentItem(id, { state: "placed", subjectId: "notes", ...fields });
  const items = [
    placed("file", {}),
    placed("trashed", { trashed: true }),
    placed("elsewhere", { subjectId: "other" }),
    placed("found again", { subjectId: "other", relatedPageIds: ["notes"] }),
    contentItem("inbox"),
  ];
  expect(contents([root, notes], { items }).files).toEqual(["file", "found again"]);
});

test("a client's notebook opens on the client's page, which at first is only a template", () => {
  const [starter] = buildTravelPages(
    { id: "client", parentId: null, template: "client", title: "Rivera", fullTrip: false },
    "store",
    1,
    t,
  );
  // The built page has no link to a record in these tests until the binding is added here.
  const client = { ...starter, recordBinding: recordReference("client", "c") };
  const note = contentPage("note", { parentId: "client" });
  expect(contents([client, note])).toMatchObject({
    active: "client",
    documents: ["note"],
    isUntouched: true,
  });
  // The untouched state goes with the page being shown: with the same pages, selecting the note
  // turns it off.
  expect(contents([client, note], { selected: "note" })).toMatchObject({
    active: "note",
    isUntouched: false,
  });
});
