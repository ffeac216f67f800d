import { factText, mapLink, PROFILE_FACTS, shownFacts } from "@renderer/library/library-facts";
import {
  toFirstPage,
  toItem,
  toKind,
  toNextPage,
  toRefreshed,
  toSearch,
} from "@renderer/library/library-moves";
import { libraryNotes, locationLine, pinnedPlaces, savedGuides } from "@renderer/library/places";
import { webLink } from "@renderer/util/web-link";
import { TRAVEL_SOURCE_PREFIX } from "@shared/content/travel-templates";
import type { ContentSnapshot } from "@shared/content/types";
import { referenceToRecord } from "@shared/records/record-reference";
import type { LibraryQuery } from "@shared/records/travel-library";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import { contentPage } from "@test/support/content";
import { expect, test } from "vitest";

const home = { authorityId: "a", workspaceId: "w" };
const place = referenceToRecord(home, "place", "cusco");
const target = { trip: referenceToRecord(home, "trip", "peru"), legId: "leg" };

test("every move keeps the place and the leg, and drops what belongs to the view before", () => {
  const from: LibraryQuery = {
    reference: place,
    target,
    query: { kind: "venue", search: "inn", after: "v-20" },
    refresh: true,
  };
  const queries = [
    [toKind(from, "supplier"), { kind: "supplier" }],
    [toItem(from, { kind: "experience", id: "x" }), { kind: "experience", id: "x" }],
    [toSearch(from, "  "), { kind: "venue", search: "" }],
    [toNextPage(from, "v-40"), { kind: "venue", search: "inn", after: "v-40" }],
    [toFirstPage(from), { kind: "venue", search: "inn" }],
  ] as const;
  for (const [moved, query] of queries) expect(moved).toStrictEqual({ reference: place, target, query });
  expect(toRefreshed({ reference: place, query: from.query })).toEqual({
    reference: place,
    query: from.query,
    refresh: true,
  });
});

test("facts come as words or as a list, and empty ones are left out", () => {
  const texts = ['["Garden","Bar",3]', "[]", "A few steps", "{", '{"a":1}', ""].map(factText);
  expect(texts).toEqual(["Garden · Bar", "", "A few steps", "{", '{"a":1}', ""]);
  expect(shownFacts({ bestFor: "Couples", pace: "[]", duration: "2 h" }, PROFILE_FACTS)).toEqual([
    { label: "travelLibrary.duration", text: "2 h" },
    { label: "travelLibrary.bestFor", text: "Couples" },
  ]);
});

test("only plain web addresses become links", () => {
  const given = [
    "https://inn.example/a b",
    "inn.example",
    "https://me:secret@inn.example",
    "https://me@inn.example",
    "javascript:alert(1)",
    "file:///etc/passwd",
    "",
    null,
  ];
  expect(given.map(webLink)).toEqual(["https://inn.example/a%20b", ...Array(7).fill(null)]);
  const link = new URL(mapLink({ latitude: -13.5, longitude: 0.0000001 }));
  expect([link.search, link.hash]).toEqual(["?mlat=-13.5&mlon=0.0000001", "#map=16/-13.5/0.0000001"]);
});

test("a workspace's own knowledge is found by what a page is tied to, or by where it lies", () => {
  const model = { ...home, entities: [{ key: "place" }, { key: "client" }] } as ZolModel;
  const role = (name: string) => ({ source: { kind: "template" as const, id: TRAVEL_SOURCE_PREFIX + name } });
  const elsewhere = referenceToRecord({ ...home, workspaceId: "other" }, "place", "oslo");
  const item = (anchor = place) => ({ anchor, sourceWorkspaceId: "s", kind: "venue" as const, id: "v" });
  const pages = [
    contentPage("hub", { ...role("destinations") }),
    contentPage("free", { parentId: "hub" }),
    contentPage("client", { parentId: "hub", recordBinding: referenceToRecord(home, "client", "c") }),
    contentPage("foreign", { recordBinding: elsewhere }),
    contentPage("moved", { recordBinding: place }),
    contentPage("gone", { parentId: "hub", trashRootId: "gone" }),
    contentPage("suppliers", { ...role("suppliers") }),
    contentPage("general", { parentId: "suppliers" }),
    contentPage("inn", { parentId: "free", libraryBinding: item() }),
    contentPage("foreign-inn", { libraryBinding: item(elsewhere) }),
  ];
  const recordPins = [place, elsewhere, referenceToRecord(home, "client", "c")].map((reference) => ({
    reference,
    title: "",
  }));
  const snapshot = { pages, recordPins } as unknown as ContentSnapshot;
  expect(savedGuides(snapshot, model).map(({ id }) => id)).toEqual(["free", "moved"]);
  expect(libraryNotes(snapshot, model, "suppliers").map(({ id }) => id)).toEqual(["general", "inn"]);
  expect(pinnedPlaces(snapshot, model)).toEqual([recordPins[0]]);
});

test("a place lies on its path, or else in its region and country", () => {
  const fields = Object.fromEntries(
    ["location_path", "region", "country"].map((key) => [key, { label: key, type: "text" }]),
  );
  const lineOf = (values: Record<string, string>) =>
    locationLine(
      { reference: place, title: "", revision: "1", values, references: {} } as never,
      {
        fields,
      } as ZolEntity,
    );
  expect([
    lineOf({ location_path: "Peru / Cusco", country: "Peru" }),
    lineOf({ region: "Andes", country: "Peru" }),
    lineOf({ region: "Peru", country: "Peru" }),
    lineOf({}),
  ]).toEqual(["Peru / Cusco", "Andes · Peru", "Peru", ""]);
});
