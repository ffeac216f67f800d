import type { ContentSection } from "@renderer/navigation/navigation-target";
import { type OperatingSectionId, operatingNavigation } from "@shared/content/operating-navigation";
import type { TextKey, Translate } from "@shared/i18n/translate";

export interface FamilyNavigationArea {
  id: OperatingSectionId;
  sections: ContentSection[];
}

const AREA_SECTIONS: Partial<Record<OperatingSectionId, ContentSection[]>> = {
  home: ["home"],
  communication: ["family-messages"],
  money: ["family-money", "family-investments"],
  family: ["family-people", "family-health"],
  planning: ["family-week"],
  household: ["family-groceries", "family-properties", "family-media"],
  "family-trips": ["trips"],
  documents: ["family-records"],
};

const AREA_LABELS: Partial<Record<OperatingSectionId, TextKey>> = {
  communication: "operatingNavigation.communication",
  money: "operatingNavigation.money",
  family: "operatingNavigation.family",
  planning: "operatingNavigation.planning",
  household: "operatingNavigation.household",
  documents: "operatingNavigation.documents",
  "family-trips": "workspaceHub.trips",
};

/** A family workspace is navigated by these areas instead of by record collections. */
export function familyNavigation(travel: boolean): FamilyNavigationArea[] {
  return operatingNavigation("family", travel).sections.flatMap(({ id }) => {
    const sections = AREA_SECTIONS[id];
    return sections ? [{ id, sections: [...sections] }] : [];
  });
}

export function familyNavigationLabel(id: OperatingSectionId, t: Translate): string {
  return t(AREA_LABELS[id] ?? "workspaceHub.home");
}
