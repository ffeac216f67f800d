/*
 * Tries the validators for library queries, library answers and destination knowledge on good
 * samples and on samples with one member changed. An answer is checked against the query that it
 * belongs to, so the same knowledge can be right for one query and wrong for another. Each refused
 * list pairs a path with a bad value, and the test passes when none of those changes is accepted.
 */
import { validDestinationKnowledge } from "@shared/records/destinations";
import { validLibraryKnowledge, validLibraryQuery } from "@shared/records/travel-library";
import { accepted } from "@test/support/records/changed";
import { destinationKnowledge, libraryKnowledge, libraryProfile } from "@test/support/records/travel-library";
import { expect, test } from "vitest";

test("a query asks for a list or for one item", () => {
  const good = [
    { kind: "venue" },
    { kind: "venue", search: "museum", after: "m-1" },
    { kind: "venue", id: "m-1", search: "" },
  ];
  expect(good.filter(validLibraryQuery)).toEqual(good);
  // An id can't be combined with a cursor or with search text, though an empty search may stand
  // beside it. An unknown member is refused too, even if the rest is right.
  const bad = [
    { kind: "place" },
    { kind: "venue", id: "" },
    { kind: "venue", id: "m-1", search: "museum" },
    { kind: "venue", id: "m-1", after: "m-2" },
    { kind: "venue", search: "a\0b" },
    { kind: "venue", after: null },
    { kind: "venue", limit: 5 },
  ];
  expect(bad.filter(validLibraryQuery)).toEqual([]);
});

test("library knowledge answers the very query", () => {
  // The search has spaces around it, yet an answer that repeats them is refused below: the answer
  // has to carry the trimmed text.
  const query = { kind: "venue", search: " museum ", after: "m-0" } as const;
  const isAnswer = (value: unknown) => validLibraryKnowledge(value, query);
  expect(isAnswer(libraryKnowledge())).toBe(true);
  expect(isAnswer({ ...libraryKnowledge(), state: "budget", content: null })).toBe(true);
  const refused: [string, unknown][] = [
    ["content", null],
    ["content.kind", "supplier"],
    ["content.search", " museum "],
    ["content.after", null],
    ["content.entries.0.kind", "supplier"],
    ["content.total", 0],
    ["content.nextCursor", "m-0"],
    ["content.profile", libraryProfile()],
    ["checkedAt", 0],
  ];
  expect(accepted(isAnswer, libraryKnowledge(), refused)).toEqual([]);
  // The cursor is the id of the listed entry, but it is also the query's own "after". Following it
  // would ask for the same page again without end.
  const looping = libraryKnowledge({ entries: [{ ...libraryProfile(), id: "m-0" }], nextCursor: "m-0" });
  expect(isAnswer(looping)).toBe(false);
});

test("a profile is that of the item asked for", () => {
  const isAnswer = (value: unknown) => validLibraryKnowledge(value, { kind: "venue", id: "m-1" });
  const knowledge = libraryKnowledge({ search: "", after: null, profile: libraryProfile() });
  expect(isAnswer(knowledge)).toBe(true);
  // The latitude lies just past the pole at 90, and "seventh" is a member that a relationship
  // doesn't have.
  const refused: [string, unknown][] = [
    ["content.profile", null],
    ["content.profile.id", "m-2"],
    ["content.profile.supplier.kind", "venue"],
    ["content.profile.coordinates.latitude", 90.1],
    ["content.profile.facts.pace", undefined],
    ["content.profile.relationship.seventh", ""],
    ["content.profile.usage.total", 0],
  ];
  expect(accepted(isAnswer, knowledge, refused)).toEqual([]);
});

test("destination knowledge counts at least what it lists", () => {
  expect(validDestinationKnowledge(destinationKnowledge())).toBe(true);
  const entry = destinationKnowledge().content?.venues[0];
  const refused: [string, unknown][] = [
    ["state", "old"],
    ["content", null],
    ["content.totals.venues", 0],
    ["content.destinations", Array(6).fill(entry)],
    ["content.venues.0.url", undefined],
    ["content.venues.0.summary", "x".repeat(1_801)],
  ];
  expect(accepted(validDestinationKnowledge, destinationKnowledge(), refused)).toEqual([]);
});
