import type { LibraryKnowledge, LibraryProfile, LibraryQuery } from "@shared/records/travel-library";
import { belongsToModel } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import type { OperationInput, TripOperationState } from "@shared/records/zol-operations";

export type LibraryContent = NonNullable<LibraryKnowledge["content"]> & { profile: LibraryProfile };

/** An item as it is typed; what isn't known yet is empty. */
export interface PlannedItem {
  name: string;
  kind: string;
  legId: string;
  date: string;
  time: string;
  /** Of a stay. */
  endDate: string;
  description: string;
  notes: string;
}

export const MAX_NAME_LENGTH = 200;

const KINDS_BY_CATEGORY = new Map([
  ["hotel", "lodging"],
  ["restaurant", "dining"],
]);

/** The part of a journey that the library was opened for, unless it is one of another workspace. */
export function presetTarget({ target }: LibraryQuery, model: ZolModel): LibraryQuery["target"] {
  return target?.trip.entity === "trip" && belongsToModel(model, target.trip) ? target : undefined;
}

export const itemKindOptions = ({ entities }: ZolModel) =>
  entities.find(({ key }) => key === "trip_item")?.fields.kind?.options ?? [];

function initialKind({ kind, category }: LibraryProfile, model: ZolModel): string {
  const wanted = kind === "experience" ? kind : (KINDS_BY_CATEGORY.get(category) ?? "experience");
  const options = itemKindOptions(model);
  const isOffered = options.length === 0 || options.some(({ key }) => key === wanted);
  return isOffered ? wanted : (options[0]?.key ?? wanted);
}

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

export function initialItem(
  { state, model, library, content: { profile } }: Planned,
  legId?: string,
): PlannedItem {
  return {
    name: profile.name.slice(0, MAX_NAME_LENGTH),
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
export function addItemInput(
  item: PlannedItem,
  { state, model, library, content }: Planned,
  requestId: string,
  reason: string,
): OperationInput {
  const order = state.data.orders.find(({ status }) => status === "draft" || status === "reviewed");
  const { kind, id } = content.profile;
  return {
    kind: "trip",
    reference: state.reference,
    revision: state.revision,
    modelDigest: model.modelDigest,
    requestId,
    action: "add-item",
    values: {
      ...item,
      endDate: item.kind === "lodging" ? item.endDate : "",
      reason: order?.reason ?? reason,
      workStart: order?.workStart ?? "",
      workEnd: order?.workEnd ?? "",
      library: { anchor: library.reference, sourceWorkspaceId: content.sourceWorkspaceId, kind, id },
    },
  };
}
