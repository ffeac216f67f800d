import type { TextKey, Translate } from "@shared/i18n/translate";
import type { Sourced } from "./content-source";

/** The planning pages of a trip. */
export const TRAVEL_SECTIONS = ["itinerary", "booking-files", "budget", "decisions", "travel-pack"] as const;

/** What a user may create pages from. */
export const TRAVEL_TEMPLATES = [
  "workspace",
  "trip",
  "client",
  "person",
  "destination",
  "supplier",
  ...TRAVEL_SECTIONS,
] as const;

export type TravelTemplate = (typeof TRAVEL_TEMPLATES)[number];

/** How many starter sections the pages of each role have. */
const SECTION_COUNTS = {
  workspace: 2,
  trips: 1,
  clients: 1,
  people: 1,
  knowledge: 1,
  destinations: 1,
  suppliers: 1,
  playbooks: 3,
  trip: 3,
  client: 3,
  person: 1,
  destination: 3,
  supplier: 3,
  brief: 4,
  itinerary: 3,
  "booking-files": 2,
  budget: 3,
  decisions: 2,
  "travel-pack": 3,
};

/** What a travel page is for. */
export type TravelRole = keyof typeof SECTION_COUNTS;

export const TRAVEL_SOURCE_PREFIX = "builtin-travel/1/";

const isTravelRole = (text: string): text is TravelRole => Object.hasOwn(SECTION_COUNTS, text);

/** By the template that the page was made from, so that a renamed or moved page keeps its role. */
export function travelRole({ source }: Sourced): TravelRole | null {
  if (source?.kind !== "template" || !source.id.startsWith(TRAVEL_SOURCE_PREFIX)) return null;
  const role = source.id.slice(TRAVEL_SOURCE_PREFIX.length);
  return isTravelRole(role) ? role : null;
}

/** The id of the travel workspace page that the given page is, or lies under. */
export function travelRoot(
  pages: readonly (Sourced & { id: string; parentId: string | null })[],
  id: string | null,
): string | null {
  const seen = new Set<string>();
  for (let next = id; next !== null && !seen.has(next); ) {
    seen.add(next);
    const page = pages.find((other) => other.id === next);
    if (!page) return null;
    if (travelRole(page) === "workspace") return page.id;
    next = page.parentId;
  }
  return null;
}

const PARENT_ROLES: Record<TravelTemplate, TravelRole | null> = {
  workspace: null,
  trip: "trips",
  client: "clients",
  person: "people",
  destination: "destinations",
  supplier: "suppliers",
  itinerary: "trip",
  "booking-files": "trip",
  budget: "trip",
  decisions: "trip",
  "travel-pack": "trip",
};

/** The role of the page that a template's page must lie under; null for the top level. */
export const travelParentRole = (template: TravelTemplate): TravelRole | null => PARENT_ROLES[template];

type StarterSection = [heading: string, prompt: string];

// The compiler can't follow these keys; the test of the starter texts reads them all.
const keyPart = (role: TravelRole) => role.replace("-", "_");

export const travelLabel = (role: TravelRole, t: Translate): string =>
  t(`travelPages.label_${keyPart(role)}` as TextKey);

export function travelSections(role: TravelRole, t: Translate): StarterSection[] {
  return Array.from({ length: SECTION_COUNTS[role] }, (_, index) => [
    t(`travelPages.${keyPart(role)}_${index}_heading` as TextKey),
    t(`travelPages.${keyPart(role)}_${index}_body` as TextKey),
  ]);
}

export function profileSections(role: TravelRole, t: Translate): StarterSection[] {
  const introduction = role === "client" ? "profileTemplates.clientBrief" : "profileTemplates.personBrief";
  return [
    [t("profileTemplates.brief"), t(introduction)],
    [t("profileTemplates.preferences"), t("profileTemplates.preferencesHint")],
    [t("profileTemplates.workingNotes"), t("profileTemplates.workingNotesHint")],
  ];
}

/** Clients and people have profile pages, with room for writing under each prompt. */
export const isProfileRole = (role: TravelRole): boolean => role === "client" || role === "person";

/** All prompts that a page of the role may still hold unwritten, those of older templates included. */
export function travelTemplatePrompts(role: TravelRole, t: Translate): string[] {
  const sections = [...travelSections(role, t), ...(isProfileRole(role) ? profileSections(role, t) : [])];
  return sections.map(([, prompt]) => prompt);
}
