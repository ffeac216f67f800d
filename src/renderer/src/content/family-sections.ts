import type { ContentSection } from "@renderer/navigation/navigation-target";
import type { TextKey, Translate } from "@shared/i18n/translate";
import type { FamilyKind } from "@shared/records/family-records";

interface FamilySection {
  id: ContentSection;
  label: TextKey;
  /** Its page lists the records of the first of these entities that the model has. */
  entityKeys?: readonly string[];
  /** The kinds of records that the household writes there itself. */
  ownedKinds?: readonly FamilyKind[];
}

/** What a household's workspace is made of, in the order of its home page. */
export const FAMILY_SECTIONS: readonly FamilySection[] = [
  { id: "home", label: "familyOffice.home" },
  { id: "family-week", label: "familyOffice.week", ownedKinds: ["commitment", "service"] },
  { id: "trips", label: "workspaceHub.trips" },
  { id: "family-groceries", label: "groceries.title", ownedKinds: ["grocery_note"] },
  {
    id: "family-money",
    label: "familyOffice.money",
    ownedKinds: ["finance_account", "finance_allocation", "finance_adjustment"],
  },
  { id: "family-investments", label: "familyOffice.investments", ownedKinds: ["investment"] },
  { id: "family-properties", label: "familyOffice.properties", ownedKinds: ["property"] },
  {
    id: "family-people",
    label: "familyOffice.people",
    entityKeys: ["person", "relationship"],
    ownedKinds: ["person", "relationship"],
  },
  {
    id: "family-messages",
    label: "familyOffice.messages",
    entityKeys: ["message_review"],
    ownedKinds: ["message_review"],
  },
  {
    id: "family-media",
    label: "familyOffice.media",
    entityKeys: ["family_media_title", "media_title", "media_annotation"],
    ownedKinds: ["media_annotation", "photo_album"],
  },
  {
    id: "family-records",
    label: "familyOffice.records",
    entityKeys: ["document", "correspondence"],
    ownedKinds: ["note", "document", "correspondence"],
  },
  {
    id: "family-health",
    label: "familyOffice.health",
    entityKeys: ["health_record"],
    ownedKinds: ["health_record"],
  },
];

export const familySection = (section: ContentSection): FamilySection | undefined =>
  FAMILY_SECTIONS.find(({ id }) => id === section);

export const familySectionLabel = (section: ContentSection, t: Translate): string =>
  t(familySection(section)?.label ?? "familyOffice.home");
