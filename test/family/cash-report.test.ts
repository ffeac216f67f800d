/*
 * Checks which months and which entities a household's cash report shows.
 */
import { entitiesOf, recentMonths } from "@renderer/family/groceries/cash-report";
import type { FamilyCashReport } from "@shared/records/family-overview";
import { expect, test } from "vitest";

test("the months go back across years", () => {
  expect(recentMonths("2026-01-01")).toHaveLength(14);
  // Fourteen months run newest first: January 2026 is the first and, thirteen steps back, December
  // 2024 the last, also when counted from the 31st.
  expect([recentMonths("2026-01-01")[0], recentMonths("2026-01-31").at(-1)]).toEqual(["2026-01", "2024-12"]);
});

test("properties are what the household calls so, or else the service", () => {
  const entities = [
    { entity: "Lake house", scope: "property" },
    { entity: "Lake house", scope: "work" },
    { entity: "Investments", scope: "shared-household" },
  ];
  const shown = (section: Parameters<typeof entitiesOf>[1], propertyEntities?: string[]) =>
    entitiesOf({ entities, household: { propertyEntities } } as FamilyCashReport, section).map(
      ({ scope }) => scope,
    );
  expect(shown("family-money")).toHaveLength(3);
  expect(shown("family-investments")).toEqual(["shared-household"]);
  expect(shown("family-properties")).toEqual(["property"]);
  // A given list is matched by name, so both Lake house entries are shown, the work one too;
  // without a list the scope decides.
  expect(shown("family-properties", ["Lake house"])).toEqual(["property", "work"]);
});
