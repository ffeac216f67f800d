/*
 * Checks two guards for the version that a workspace reports of its blueprint. A table feeds plain
 * values to the shape check and expects true or false for each, and a second test compares a
 * version with the model in use. Most rows are variations of one valid version, so a refusal can
 * be traced to the detail that the row's title names.
 */
import { type BlueprintVersion, validBlueprintVersion } from "@shared/hosted/blueprint-version";
import { verifiedBlueprintVersion } from "@shared/hosted/verified-version";
import { expect, test } from "vitest";

const DIGEST = "0a".repeat(32);
const SOURCE = { key: "travel", version: "2", digest: DIGEST };
const VERSION: BlueprintVersion = {
  state: "current",
  companyVersion: 3,
  custom: false,
  source: { id: "s", label: "Travel", model: SOURCE, presentation: SOURCE },
  latestAvailable: null,
};
const UNKNOWN = { state: "unknown", label: "Version unknown" };
/**
 * Takes the key out altogether, since VERSION itself passes with null there: null is an answer, a
 * missing key isn't.
 */
const { latestAvailable: _, ...withoutLatest } = VERSION;

const event = (number: number, more = {}) => ({
  event: number,
  companyVersion: 1,
  kind: "model",
  sourceId: "s",
  sourceLabel: "Travel",
  modelDigest: DIGEST,
  blueprintDigest: DIGEST,
  at: "2026-01-01T00:00:00Z",
  ...more,
});
const history = (...events: object[]) => ({ ...VERSION, history: events });

test.each<[string, unknown, boolean]>([
  ["known", VERSION, true],
  ["unknown, whatever else it says", { ...UNKNOWN, companyVersion: 0 }, true],
  ["unknown without its label", { state: "unknown" }, false],
  ["silent about a newer release", withoutLatest, false],
  ["with a history", { ...history(event(4), event(7)), historyCount: 7 }, true],
  ["with an event twice", history(event(1), event(2), event(2)), false],
  ["with more events than it counts", { ...history(event(1), event(2), event(3)), historyCount: 2 }, false],
  ["with 51 events", history(...Array.from({ length: 51 }, (_, index) => event(index + 1))), false],
  ["with an event at no time", history(event(1, { at: "soon" })), false],
])("a blueprint version %s", (_, version, expected) => {
  expect(validBlueprintVersion(version)).toBe(expected);
});

test("a version made for another model counts as unknown", () => {
  // toBe asks for the same object, so the version is handed through as it is, also when there is
  // no model to compare with.
  expect(verifiedBlueprintVersion(VERSION, SOURCE)).toBe(VERSION);
  expect(verifiedBlueprintVersion(VERSION, undefined)).toBe(VERSION);
  // Replaces just the first "a", so the digest begins with 0b0a and keeps its 64 characters; key
  // and version still match.
  expect(verifiedBlueprintVersion(VERSION, { ...SOURCE, digest: DIGEST.replace("a", "b") })).toEqual(UNKNOWN);
});
