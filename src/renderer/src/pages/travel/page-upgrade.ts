import {
  legacyTravelSection,
  MONEY_SECTION_ROLES,
  TRAVEL_SECTION_ROLES,
  type TravelSectionRole,
} from "@shared/content/travel-section";
import type { ContentPage } from "@shared/content/types";

interface SectionUpgrade {
  role: TravelSectionRole;
  /** The page that is kept for it; none has to be added for it then. */
  page?: ContentPage;
  /** It will lie under the trip's money page. */
  underMoney: boolean;
}

/**
 * What becomes of each section of a trip; null when all of them have their live page already. Nothing becomes of those
 * whose page lies in the trash.
 */
export function sectionUpgrades(
  pages: ContentPage[],
  trashed: readonly TravelSectionRole[],
): SectionUpgrade[] | null {
  const livePage = (role: TravelSectionRole) =>
    pages.find(({ operational }) => operational?.section === role);
  const roles = TRAVEL_SECTION_ROLES.filter((role) => livePage(role) || !trashed.includes(role));
  if (roles.every(livePage)) return null;
  return roles.map((role) => ({
    role,
    page: livePage(role) ?? pages.find((page) => !page.operational && legacyTravelSection(page) === role),
    underMoney: roles.includes("money") && MONEY_SECTION_ROLES.includes(role),
  }));
}
