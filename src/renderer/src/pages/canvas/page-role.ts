import { type TravelRole, travelRole } from "@shared/content/travel-templates";
import { isAdvisorNotesPage } from "@shared/content/trip-notebook";
import type { ContentPage } from "@shared/content/types";
import {
  clientPagePresentation,
  personPagePresentation,
  tripPagePresentation,
} from "@shared/records/page-layouts";
import type { PagePresentation } from "@shared/records/page-presentations";
import { isProfilePage } from "@shared/records/record-profile";
import type { ZolModel } from "@shared/records/zol-model";

const COLLECTION_ROLES: ReadonlySet<TravelRole | null> = new Set<TravelRole>([
  "workspace",
  "trips",
  "clients",
  "people",
  "knowledge",
  "playbooks",
]);

/** Whether the page leads to a collection of records rather than holding a text of its own. */
export const isOperationalCollection = (page: ContentPage): boolean =>
  COLLECTION_ROLES.has(travelRole(page)) || (page.id === "home" && page.parentId === null);

const hasWidget = (presentation: PagePresentation | null, kind: string) =>
  presentation?.widgets.some((widget) => widget.kind === kind) ?? false;

/** What the page stands for, which decides how it is laid out. The model is null while it can't be read. */
export function pageRole(model: ZolModel | null, saved: ContentPage, page: ContentPage, embedded: boolean) {
  const trip = embedded ? null : tripPagePresentation(model, saved);
  const client = embedded ? null : clientPagePresentation(model, saved);
  const person = embedded ? null : personPagePresentation(model, saved);
  const isHub = (role: TravelRole) =>
    travelRole(saved) === role && !!model?.entities.some(({ key }) => key === "place");
  return {
    trip,
    client,
    person,
    /** Live records stand first, and the writing in a disclosure. */
    isRich: !!(trip ?? client ?? person) || !!saved.operational || isOperationalCollection(saved),
    /** The widgets show the name. */
    hasCover: hasWidget(trip, "cover") || hasWidget(client ?? person, "identity"),
    isProfile: isProfilePage(model, page),
    isAdvisorNotes: isAdvisorNotesPage(saved),
    isDestinationHub: isHub("destinations"),
    isLibraryHub: isHub("suppliers"),
  };
}

export type PageRole = ReturnType<typeof pageRole>;
