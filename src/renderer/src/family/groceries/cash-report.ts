import type { FamilyCashReport } from "@shared/records/family-overview";

export type CashSection = "family-money" | "family-properties" | "family-investments";

const MONTHS = 14;

/** This month and those before it, the newest first. */
export function recentMonths(today: string): string[] {
  const [year = 0, month = 0] = today.split("-").map(Number);
  return Array.from({ length: MONTHS }, (_, back) =>
    new Date(Date.UTC(year, month - 1 - back)).toISOString().slice(0, 7),
  );
}

/** An entity may have a row for each scope. */
export function entitiesOf(
  { entities, household: { propertyEntities } }: FamilyCashReport,
  section: CashSection,
): FamilyCashReport["entities"] {
  if (section === "family-money") return entities;
  if (section === "family-investments") return entities.filter(({ entity }) => entity === "Investments");
  return entities.filter(({ entity, scope }) => propertyEntities?.includes(entity) ?? scope === "property");
}
