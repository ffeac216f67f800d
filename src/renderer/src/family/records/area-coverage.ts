/*
 * Translates the service's coverage report into what an area of the household shows: which domains
 * belong to it, how each is labelled and how its status looks. Sections are mapped to domain
 * names, and those names are then looked up in the report. Unfamiliar domain names and domains
 * absent from the report are both provided for, so the helpers need no complete report.
 */
import type { BadgeProps } from "@renderer/kit/badge";
import type { ContentSection } from "@renderer/navigation/navigation-target";
import type { TextKey, Translate } from "@shared/i18n/translate";
import type { FamilyCoverage } from "@shared/records/family-overview";

/**
 * Taken from the shared report type, so a change of its shape or statuses shows up here at compile
 * time.
 */
export type CoverageDomain = FamilyCoverage["domains"][number];
export type CoverageSource = CoverageDomain["sources"][number];
/**
 * Domains and sources may have different sets of statuses; one union lets both share the same
 * labels and looks.
 */
type CoverageStatus = CoverageDomain["status"] | CoverageSource["status"];

/** What the sources of each area are called by the service. */
const SECTION_DOMAINS: Partial<Record<ContentSection, readonly string[]>> = {
  "family-week": ["calendar", "reminders"],
  "family-groceries": ["groceries", "reminders"],
  "family-money": ["finance"],
  "family-investments": ["investments"],
  "family-properties": ["properties"],
  "family-people": ["relationships"],
  "family-messages": ["messages"],
  "family-media": ["media", "photos"],
  "family-records": ["documents", "correspondence"],
  "family-health": ["health"],
};

/**
 * The Record type demands an entry for every status, so a new one fails to compile until it has a
 * label. Where look is left out, the badge gets an undefined variant.
 */
const STATUSES: Record<CoverageStatus, { label: TextKey; look?: BadgeProps["variant"] }> = {
  current: { label: "familyOffice.coverage.current", look: "good" },
  partial: { label: "familyOffice.coverage.partial", look: "warn" },
  restricted: { label: "familyOffice.coverage.restricted" },
  "historical-snapshot": { label: "familyOffice.coverage.historical" },
  failed: { label: "familyOffice.coverage.failed", look: "bad" },
  unknown: { label: "familyOffice.coverage.unknown" },
  "not-imported": { label: "familyOffice.coverage.notImported" },
};

/**
 * Names that have a translation. The literal types matter: they let domainLabel build a
 * translation key that the compiler can check.
 */
const DOMAINS = [
  "groceries",
  "calendar",
  "reminders",
  "finance",
  "properties",
  "investments",
  "relationships",
  "correspondence",
  "messages",
  "media",
  "photos",
  "health",
  "documents",
] as const;

export const statusLabel = (status: CoverageStatus, t: Translate): string => t(STATUSES[status].label);

export const statusLook = (status: CoverageStatus) => STATUSES[status].look;

/** A domain that is newer than this application is called as the service calls it. */
export function domainLabel(domain: string, t: Translate): string {
  // Uses find and not includes because the result has the narrow literal type that the key needs,
  // while the argument stays a plain string.
  const known = DOMAINS.find((each) => each === domain);
  return known ? t(`familyOffice.coverage.domain.${known}`) : domain;
}

/** All of them for the home. */
export function coveredDomains({ domains }: FamilyCoverage, section: ContentSection): CoverageDomain[] {
  // The report's own array, not a copy. For other sections the filter keeps the report's order,
  // and a section without an entry in the table gives an empty list.
  if (section === "home") return domains;
  return domains.filter(({ domain }) => SECTION_DOMAINS[section]?.includes(domain));
}

/** One line on what is covered of an area. A domain that the service doesn't tell of is unknown, not empty. */
export function familyAreaCoverageSummary(
  coverage: FamilyCoverage | null,
  section: ContentSection,
  t: Translate,
): string {
  // Empty without a report, and also for a section outside the table such as home. Both end in the
  // fallback text below.
  const names = coverage ? (SECTION_DOMAINS[section] ?? []) : [];
  // The order follows the table, not the report. For family-week with calendar current and
  // reminders absent, the line gives the calendar as current, then the reminders as unknown.
  const parts = names.map((name) => {
    const status = coverage?.domains.find(({ domain }) => domain === name)?.status ?? "unknown";
    return `${domainLabel(name, t)}: ${statusLabel(status, t)}`;
  });
  return parts.join(" · ") || t("familyOffice.checkCoverage");
}
