/*
 * Turns a profile of the travel library into a draft of a trip item. `itemFromLibrary` gives the
 * first values, taken from the profile and the trip's state; `addedItem` joins an item with what
 * the open draft order holds and with a link back to its library source.
 */
import {
  itemKindOptions,
  MAX_ITEM_NAME_LENGTH,
  type TripItemDraft,
} from "@renderer/travel/plan/trip-item-draft";
import type { LibraryKnowledge, LibraryProfile, LibraryQuery } from "@shared/records/travel-library";
import { belongsToModel } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import { workingTripDraft } from "@shared/travel/trip-presentation";

export type LibraryContent = NonNullable<LibraryKnowledge["content"]> & { profile: LibraryProfile };

const KINDS_BY_CATEGORY = new Map([
  ["hotel", "lodging"],
  ["restaurant", "dining"],
]);

/** The part of a journey that the library was opened for, unless it is one of another workspace. */
export function presetTarget({ target }: LibraryQuery, model: ZolModel): LibraryQuery["target"] {
  return target?.trip.entity === "trip" && belongsToModel(model, target.trip) ? target : undefined;
}

/**
 * An experience keeps its kind, and any other profile goes by its category: a hotel becomes
 * lodging, a restaurant dining, an unlisted category an experience. If the model offers kinds but
 * not the wanted one, its first option is taken; a model without options gets the wanted kind as
 * it is.
 */
function initialKind({ kind, category }: LibraryProfile, model: ZolModel): string {
  const wanted = kind === "experience" ? kind : (KINDS_BY_CATEGORY.get(category) ?? "experience");
  const options = itemKindOptions(model);
  const isOffered = options.length === 0 || options.some(({ key }) => key === wanted);
  return isOffered ? wanted : (options[0]?.key ?? wanted);
}

/**
 * A preset leg wins as long as it is on the observed route. Otherwise the place must be the
 * destination of exactly one leg: on a route to A, B and A, the place B finds its leg, while A is
 * ambiguous and no leg is picked for it.
 */
function initialLeg({ observed }: TripOperationState, place: string, preset: string | undefined): string {
  const route = observed.route ?? [];
  if (preset && route.some(({ id }) => id === preset)) return preset;
  const [leg, ...others] = route.filter(({ destination }) => destination === place);
  return leg && others.length === 0 ? leg.id : "";
}

interface Planned {
  state: TripOperationState;
  model: ZolModel;
  library: LibraryQuery;
  content: LibraryContent;
}

export function itemFromLibrary(
  { state, model, library, content: { profile } }: Planned,
  legId?: string,
): TripItemDraft {
  return {
    name: profile.name.slice(0, MAX_ITEM_NAME_LENGTH),
    kind: initialKind(profile, model),
    legId: initialLeg(state, library.reference.recordId, legId),
    date: "",
    time: "",
    endDate: "",
    description: "",
    notes: "",
  };
}

/** Puts the item into the draft that is open, or opens one with it for the given reason. */
export function addedItem(
  item: TripItemDraft,
  { state, library, content }: Omit<Planned, "model">,
  reason: string,
) {
  const order = workingTripDraft(state.data.orders);
  const { kind, id } = content.profile;
  return {
    ...item,
    endDate: item.kind === "lodging" ? item.endDate : "",
    reason: order?.reason ?? reason,
    workStart: order?.workStart ?? "",
    workEnd: order?.workEnd ?? "",
    library: { anchor: library.reference, sourceWorkspaceId: content.sourceWorkspaceId, kind, id },
  };
}
