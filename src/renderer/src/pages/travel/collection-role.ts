import { type TravelRole, travelRole } from "@shared/content/travel-templates";
import type { ContentPage } from "@shared/content/types";

const COLLECTION_ROLES = [
  "workspace",
  "trips",
  "clients",
  "people",
  "knowledge",
  "playbooks",
] as const satisfies TravelRole[];

type CollectionRole = (typeof COLLECTION_ROLES)[number] | "home";

/** What a page leads to, where it holds no text of its own in the first place. */
export function operationalCollectionRole(
  page: Pick<ContentPage, "id" | "parentId" | "source">,
): CollectionRole | null {
  const role = travelRole(page);
  const isHome = page.id === "home" && page.parentId === null;
  return COLLECTION_ROLES.find((each) => each === role) ?? (isHome ? "home" : null);
}
