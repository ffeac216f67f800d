import type { LiveRead } from "@renderer/util/use-live-read";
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
import { operationalCollectionRole } from "../travel/collection-role";

const hasWidget = (presentation: PagePresentation | null, kind: string) =>
  presentation?.widgets.some((widget) => widget.kind === kind) ?? false;

/** What the page stands for, which decides how it is laid out. */
export function pageRole(
  { value: model, error }: Pick<LiveRead<ZolModel>, "value" | "error">,
  saved: ContentPage,
  page: ContentPage,
  embedded: boolean,
) {
  const trip = embedded ? null : tripPagePresentation(model, saved);
  const client = embedded ? null : clientPagePresentation(model, saved);
  const person = embedded ? null : personPagePresentation(model, saved);
  const collection = operationalCollectionRole(saved);
  // A workspace without records has none to show in place of writing and subpages.
  const hasRecords = error !== "disconnected";
  const isHub = (role: TravelRole) =>
    travelRole(saved) === role && !!model?.entities.some(({ key }) => key === "place");
  return {
    trip,
    client,
    person,
    collection,
    /** Live records stand first, and the writing in a disclosure. */
    isRich: !!(trip ?? client ?? person) || (hasRecords && (!!saved.operational || collection !== null)),
    /** The widgets show the name. */
    hasCover: hasWidget(trip, "cover") || hasWidget(client ?? person, "identity"),
    isProfile: isProfilePage(model, page),
    isAdvisorNotes: isAdvisorNotesPage(saved),
    isDestinationHub: isHub("destinations"),
    isLibraryHub: isHub("suppliers"),
  };
}

export type PageRole = ReturnType<typeof pageRole>;
