/*
 * Decides how a page is laid out: a layout stored on the page wins, otherwise its role is looked
 * up in a fixed set.
 */
import type { Sourced } from "./content-source";
import { type TravelRole, travelRole } from "./travel-templates";

export type PageLayout = "collection" | "document";

/**
 * Null is in the type only so that `has` accepts it; a page without a role becomes a document.
 */
const COLLECTION_ROLES: ReadonlySet<TravelRole | null> = new Set<TravelRole>([
  "workspace",
  "trips",
  "clients",
  "people",
  "knowledge",
  "destinations",
  "suppliers",
  "playbooks",
]);

export const validPageLayout = (value: unknown): value is PageLayout =>
  value === "collection" || value === "document";

export const travelPageLayout = (role: TravelRole | null): PageLayout =>
  COLLECTION_ROLES.has(role) ? "collection" : "document";

/** What the user chose goes before what the page's role suggests. */
export const pageLayout = (page: Sourced & { layout?: PageLayout }): PageLayout =>
  page.layout ?? travelPageLayout(travelRole(page));
