/*
 * Checks the pages built from the travel templates and the rules by which they are read later. The
 * id of a built page is made from its root's id and a role, as in t1-budget, while its role and
 * section are read from the template id in its source and not from its title. Other rules climb
 * the parents to find the root, gather the files of a trip or choose the page for its notes.
 */
import { pageFiles } from "@shared/content/page-files";
import { pageLayout } from "@shared/content/page-layout";
import { validPageTree } from "@shared/content/page-tree";
import { readablePageTitle } from "@shared/content/readable-title";
import { buildTravelPages } from "@shared/content/travel-pages";
import {
  legacyTravelSection,
  sectionLabel,
  TRAVEL_BLUEPRINT_KEY,
  TRAVEL_SECTION_ROLES,
  validTravelSection,
} from "@shared/content/travel-section";
import {
  TRAVEL_TEMPLATES,
  type TravelTemplate,
  travelParentRole,
  travelRole,
  travelRoot,
  travelSections,
  travelTemplatePrompts,
} from "@shared/content/travel-templates";
import { advisorNotesForTrip, advisorNotesPage } from "@shared/content/trip-notebook";
import type { ContentPage } from "@shared/content/types";
import { tEnglish } from "@shared/i18n/translate";
import { contentItem, contentPage } from "@test/support/content";
import { expect, test } from "vitest";

/**
 * Serves both as the reference in a section's marker and as the binding of a page to its record.
 */
const TRIP = { authority: "zol", authorityId: "a", workspaceId: "b", entity: "trip", recordId: "r" } as const;

/**
 * The title is padded with blanks, so the tests see it trimmed: the trip comes out as My trip. The
 * argument store turns up as the workspaceId in the reference to the client.
 */
function build(template: TravelTemplate, id: string, client?: ContentPage): ContentPage[] {
  const command = { id, parentId: null, template, title: ` My ${template} `, fullTrip: true };
  return buildTravelPages(command, "store", 5, tEnglish, client);
}

const fromTemplate = (id: string) => ({ source: { kind: "template" as const, id } });

/**
 * Stored pages are compared with these texts to tell whether anybody has written on them. Another wording here would
 * make every page of the old one look written on, for ever. So this file only ever grows: a new text needs a new
 * template revision, beside the old.
 */
test("the starter texts are those of the pages already stored", async () => {
  // Each template is its own root id here, which keeps the pages apart in the snapshot.
  const pages = TRAVEL_TEMPLATES.flatMap((template) => build(template, template));
  const texts = pages.map(({ id, title, body }) => `# ${title} (${id})\n\n${body}\n`);
  const early = (["client", "person"] as const).flatMap((role) => travelSections(role, tEnglish));
  const labels = TRAVEL_SECTION_ROLES.map((role) => `- ${role}: ${sectionLabel(role)}\n`);
  const notes = advisorNotesPage({ id: "trip" }, "notes", 5, tEnglish).title;
  // The comparison with the file is asynchronous. Without the await the test could end before a
  // difference is reported.
  await expect(
    [
      ...texts,
      "# Early profiles\n",
      ...early.map((section) => section.join(": ")),
      `\n# Section pages\n\n${labels.join("")}- notes: ${notes}\n`,
    ].join("\n"),
  ).toMatchFileSnapshot("starter-texts.md");
});

test("a travel workspace has eight collections in one tree", () => {
  const pages = build("workspace", "home");
  // The pairs of parent and id pin down the order as well as the tree: one root, five pages below
  // it and two more below knowledge.
  expect(pages.map(({ id, parentId }) => `${parentId}/${id}`)).toEqual([
    "null/home",
    ...["trips", "clients", "people", "knowledge", "playbooks"].map((role) => `home/home-${role}`),
    "home-knowledge/home-destinations",
    "home-knowledge/home-suppliers",
  ]);
  expect(validPageTree(pages)).toBe(true);
  expect(new Set(pages.map(pageLayout))).toEqual(new Set(["collection"]));
  // home-suppliers lies two levels down, so the root is found by climbing through home-knowledge.
  expect(travelRoot(pages, "home-suppliers")).toBe("home");
});

test("a full trip has seven pages and opens with its client's card", () => {
  const pages = build("trip", "t1", contentPage("c", { title: "Ada" }));
  expect(pages.map(({ id }) => id).join(" ")).toBe(
    "t1 t1-brief t1-itinerary t1-booking-files t1-budget t1-decisions t1-travel-pack",
  );
  expect(pages[0]?.title).toBe("My trip");
  // The card stands before the first heading. It points to the client by the page id c and carries
  // the title Ada as its label.
  expect(pages[0]?.document?.slice(0, 2)).toMatchInlineSnapshot(`
    [
      {
        "children": [],
        "content": [
          {
            "props": {
              "authority": "workspace-content",
              "blockId": "",
              "itemId": "c",
              "label": "Ada",
              "revision": 0,
              "targetKind": "page",
              "view": "card",
              "workspaceId": "store",
            },
            "type": "reference",
          },
        ],
        "id": "t1-client",
        "props": {},
        "type": "paragraph",
      },
      {
        "children": [],
        "content": [
          {
            "styles": {},
            "text": "Trip overview",
            "type": "text",
          },
        ],
        "id": "t1-h0",
        "props": {
          "level": 2,
        },
        "type": "heading",
      },
    ]
  `);
});

test("a profile leaves room for writing under each prompt", () => {
  // The blocks come in threes, numbered from 0: c-h0, c-p0 and c-writing0, then c-h1 and so on.
  // The paragraph is the place to write, so it has to follow its quote.
  const [client] = build("client", "c");
  expect(client?.document?.map(({ id, type }) => `${id} ${type}`)).toEqual(
    [0, 1, 2].flatMap((n) => [`c-h${n} heading`, `c-p${n} quote`, `c-writing${n} paragraph`]),
  );
  expect(travelTemplatePrompts("client", tEnglish)).toHaveLength(6);
});

test("a page's role comes from its template alone", () => {
  const role = (id: string) => travelRole(fromTemplate(id));
  expect(role("builtin-travel/1/trips")).toBe("trips");
  expect(role("builtin-travel/1/library-note")).toBeNull();
  // Plain objects inherit a property named constructor. A bare lookup of the last part in an
  // object would find that function instead of giving null.
  expect(role("builtin-travel/1/constructor")).toBeNull();
  expect(travelRole(contentPage("Trips"))).toBeNull();
  // A layout set on the page itself wins over what its template would give.
  expect(pageLayout({ ...fromTemplate("builtin-travel/1/trips"), layout: "document" })).toBe("document");
  expect(["workspace", "trip", "budget"].map((kind) => travelParentRole(kind as TravelTemplate))).toEqual([
    null,
    "trips",
    "trip",
  ]);
});

test("a ring of parents has no travel root", () => {
  // Each page is the other's parent, so climbing never reaches a page without one. The search has
  // to notice this and give null instead of looping.
  const ring = [contentPage("a", { parentId: "b" }), contentPage("b", { parentId: "a" })];
  expect(travelRoot(ring, "a")).toBeNull();
});

// The ids come in three shapes, and the last part is not always the section's name: time_entries
// gives time and booking-files gives bookings. The blueprint's key counts as well, so fees under
// the key other gives null.
test.each([
  [`blueprint/${TRAVEL_BLUEPRINT_KEY}/1.4/trip/children/time_entries`, "time"],
  [`blueprint/${TRAVEL_BLUEPRINT_KEY}/1.4/trip/children/notes`, null],
  ["blueprint/other/1.4/trip/children/fees", null],
  ["trip-notebook/1/advisor-notes", "advisor-notes"],
  ["builtin-travel/1/booking-files", "bookings"],
  ["builtin-travel/1/trip", null],
])("the template %s made a page for the section %s", (id, section) => {
  expect(legacyTravelSection(fromTemplate(id))).toBe(section);
});

test("a section's marker names a trip exactly when it is bound", () => {
  const template = { format: "travel-section/1", section: "money" };
  const marker = { ...template, reference: TRIP };
  // The second argument says whether the section is bound. Unbound, a marker with a reference is
  // refused; bound, one without it is.
  expect([validTravelSection(template), validTravelSection(marker)]).toEqual([true, false]);
  expect([validTravelSection(template, true), validTravelSection(marker, true)]).toEqual([false, true]);
  // Differs from the valid marker in the entity alone, so a reference to a client is not enough.
  const client = { ...marker, reference: { ...TRIP, entity: "client" } };
  expect(validTravelSection(client, true)).toBe(false);
});

test("the files page of a trip shows those of the whole trip", () => {
  const pages = [...build("trip", "t1"), contentPage("other")];
  const gone = contentPage("gone", { parentId: "t1", trashRootId: "gone" });
  const file = (id: string, subjectId: string | null, more = {}) =>
    contentItem(id, { subjectId, state: "placed", ...more });
  // Each item tries one rule. budget lies on a page of the trip, and shared lies elsewhere but is
  // related to the files page. foreign has no tie to the trip, binned is trashed itself, and the
  // page of the next one is in the trash.
  const items = [
    file("budget", "t1-budget"),
    file("shared", "other", { relatedPageIds: ["t1-booking-files"] }),
    file("foreign", "other"),
    file("binned", "t1", { trashed: true }),
    file("under the trash", "gone"),
    contentItem("inbox"),
  ];
  const shown = (pageId: string) => pageFiles({ pages: [...pages, gone], items }, pageId).map(({ id }) => id);
  expect(shown("t1-booking-files")).toEqual(["budget", "shared"]);
  // The budget page gathers nothing from its neighbours: shared is missing here.
  expect(shown("t1-budget")).toEqual(["budget"]);
});

test("a trip's notes go to its notes page, else to its decisions", () => {
  const [root, ...children] = build("trip", "t1") as [ContentPage, ...ContentPage[]];
  expect(advisorNotesForTrip(children, root)?.id).toBe("t1-decisions");
  // The blueprint's key is any, which is not the key that the section table needs. For finding the
  // notes page the end of the id is enough.
  const source = { kind: "template" as const, id: "blueprint/any/1/trip/children/advisor-notes" };
  const notes = contentPage("notes", { parentId: "t1", source });
  // notes comes last in the list and is still preferred to the decisions page, so the order of the
  // pages does not decide.
  expect(advisorNotesForTrip([...children, notes], root)?.id).toBe("notes");
  // A notes page in the trash does not count, and this list has no decisions page to fall back on.
  expect(advisorNotesForTrip([{ ...notes, trashRootId: "notes" }], root)).toBeUndefined();
});

test("a trip's title is read without the record's id", () => {
  // The title begins with r, the recordId of TRIP. That start is cut off for a trip but kept for a
  // client with the same id.
  const page = contentPage("p", { title: "r · Rome", recordBinding: TRIP });
  expect(readablePageTitle(page)).toBe("Rome");
  expect(readablePageTitle({ ...page, recordBinding: { ...TRIP, entity: "client" } })).toBe("r · Rome");
  // Without a binding there is no record id. If the absent id were turned into text, it would read
  // undefined and this title would lose its start.
  expect(readablePageTitle({ title: "undefined · Rome" })).toBe("undefined · Rome");
});
