import { tEnglish } from "@shared/i18n/translate";
import { accepts } from "@shared/util/shapes";
import * as z from "zod/mini";
import type { Sourced } from "./content-source";
import { zolReference } from "./workspace-references";

/** The pages that a trip record has for its own data, in the order shown. */
export const TRAVEL_SECTION_ROLES = [
  "itinerary",
  "bookings",
  "people",
  "money",
  "fees",
  "invoices",
  "payments",
  "budget",
  "time",
  "decisions",
  "travel-pack",
  "advisor-notes",
] as const;

export type TravelSectionRole = (typeof TRAVEL_SECTION_ROLES)[number];

/** Their pages lie under the trip's money page. */
export const MONEY_SECTION_ROLES: readonly TravelSectionRole[] = ["fees", "invoices", "payments", "budget"];

const marker = { format: z.literal("travel-section/1"), section: z.enum(TRAVEL_SECTION_ROLES) };

const unboundSection = z.strictObject(marker);
const boundSection = z.strictObject({
  ...marker,
  reference: zolReference.check(z.refine(({ entity }) => entity === "trip")),
});

/** Marks a page template as one section of whatever trip is made from it. */
export type TravelSectionTemplate = z.infer<typeof unboundSection>;

/** Marks a page as one section of one trip record. */
export type TravelSection = z.infer<typeof boundSection>;

const validUnboundSection = accepts(unboundSection);
const validBoundSection = accepts(boundSection);

export function validTravelSection(value: unknown, bound?: false): value is TravelSectionTemplate;
export function validTravelSection(value: unknown, bound: true): value is TravelSection;
export function validTravelSection(value: unknown, bound = false): boolean {
  return bound ? validBoundSection(value) : validUnboundSection(value);
}

/** In English whatever the interface language, since it becomes the title of a stored page. */
export const sectionLabel = (role: TravelSectionRole): string => tEnglish(`operational.${role}`);

/** The key of the hosted travel blueprint. It lies in stored pages, so it can never change. */
export const TRAVEL_BLUEPRINT_KEY = "morlex.travel";

const BLUEPRINT_CHILDREN = new Map<string, TravelSectionRole>([
  ["days", "itinerary"],
  ["items", "bookings"],
  ["participants", "people"],
  ["fees", "fees"],
  ["invoices", "invoices"],
  ["budget", "budget"],
  ["time_entries", "time"],
  ["decisions", "decisions"],
  ["travel-pack", "travel-pack"],
  ["advisor-notes", "advisor-notes"],
  ["money", "money"],
  ["payments", "payments"],
]);

const OTHER_SOURCES = new Map<string, TravelSectionRole>([
  ["trip-notebook/1/advisor-notes", "advisor-notes"],
  ["builtin-travel/1/itinerary", "itinerary"],
  ["builtin-travel/1/booking-files", "bookings"],
  ["builtin-travel/1/budget", "budget"],
  ["builtin-travel/1/decisions", "decisions"],
  ["builtin-travel/1/travel-pack", "travel-pack"],
]);

/** The section that a page without a marker was made for, by the template it came from. */
export function legacyTravelSection({ source }: Sourced): TravelSectionRole | null {
  if (source?.kind !== "template") return null;
  const parts = source.id.split("/");
  const [origin, key, , entity, level, child = ""] = parts;
  if (parts.length === 6 && origin === "blueprint" && key === TRAVEL_BLUEPRINT_KEY)
    return entity === "trip" && level === "children" ? (BLUEPRINT_CHILDREN.get(child) ?? null) : null;
  return OTHER_SOURCES.get(source.id) ?? null;
}
