import type { ContentSection } from "@renderer/navigation/navigation-target";
import type { Translate } from "@shared/i18n/translate";
import type { FamilyCoverage } from "@shared/records/family-overview";

/** One line on what is covered of an area. */
export function familyAreaCoverageSummary(
  _coverage: FamilyCoverage | null,
  _section: ContentSection,
  t: Translate,
): string {
  return t("familyOffice.checkCoverage");
}
