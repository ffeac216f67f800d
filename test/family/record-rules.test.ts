import { coveredDomains, familyAreaCoverageSummary } from "@renderer/family/records/area-coverage";
import { familyRights, mayChange } from "@renderer/family/records/record-rights";
import type { ContentSection } from "@renderer/navigation/navigation-target";
import { i18n } from "@shared/i18n/translate";
import type { FamilyCoverage, FamilyRecordsModel } from "@shared/records/family-overview";
import type { FamilyKind, FamilyRecord } from "@shared/records/family-records";
import { expect, test } from "vitest";

const COVERAGE = {
  domains: [
    { domain: "reminders", status: "not-imported", sources: [] },
    { domain: "calendar", status: "partial", sources: [] },
    { domain: "media", status: "current", sources: [] },
    { domain: "pets", status: "current", sources: [] },
    { domain: "calendar", status: "restricted", sources: [] },
  ],
} as unknown as FamilyCoverage;

test.each<[ContentSection, string]>([
  ["family-week", "Calendar: Partial · Reminders: Not imported"],
  ["family-media", "Media: Current · Photos: Unknown"],
  ["trips", "Check this week's source coverage"],
])("the coverage of %s in one line", (section, line) => {
  expect(familyAreaCoverageSummary(COVERAGE, section, i18n.t)).toBe(line);
  expect(familyAreaCoverageSummary(null, section, i18n.t)).toBe("Check this week's source coverage");
});

test("an area shows its own domains in the service's order, the home all of them", () => {
  const names = (section: ContentSection) => coveredDomains(COVERAGE, section).map(({ domain }) => domain);
  expect(names("family-week")).toEqual(["reminders", "calendar", "calendar"]);
  expect(names("home")).toHaveLength(5);
  expect(names("trips")).toEqual([]);
});

const NOTE = { fields: { notes: "Blue" }, accessClass: "shared", ownerActor: null };
const PERSONAL = { accessClass: "personal", ownerActor: "Ada" };
const ALL = ["family:write", "personal:write"];

test.each<[string, boolean, { kind?: FamilyKind; capabilities?: string[]; writable?: boolean }, object]>([
  ["a shared note", true, {}, {}],
  ["one without notes", true, {}, { fields: {} }],
  ["one that arrived from a source", false, { kind: "document" }, {}],
  ["one with another field", false, {}, { fields: { notes: "Blue", colour: "blue" } }],
  ["one whose notes are no text", false, {}, { fields: { notes: 7 } }],
  ["a member's own", true, {}, PERSONAL],
  ["a member's own, without the right to it", false, { capabilities: ["family:write"] }, PERSONAL],
  ["a personal one of nobody", false, {}, { ...PERSONAL, ownerActor: null }],
  ["one about money", false, {}, { accessClass: "finance" }],
  ["any, without the right to write", false, { capabilities: ["personal:write"] }, {}],
  ["any, over a connection that only reads", false, { writable: false }, {}],
])(
  "may be changed: %s, %s",
  (_name, expected, { kind = "note", capabilities = ALL, writable = true }, change) => {
    const record = { ...NOTE, reference: { entity: kind }, ...change } as unknown as FamilyRecord;
    const rights = familyRights(writable, { capabilities } as FamilyRecordsModel);
    expect(mayChange(record, rights)).toBe(expected);
    expect(mayChange(record, familyRights(writable, null))).toBe(false);
  },
);
