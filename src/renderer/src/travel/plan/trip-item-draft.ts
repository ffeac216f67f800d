import type { FieldTexts } from "@renderer/records/operations/use-basis";
import type { TextKey, Translate } from "@shared/i18n/translate";
import type { PlanChange, TripOrder } from "@shared/records/trip-operation-state";
import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import { workingTripDraft } from "@shared/travel/trip-presentation";

export const MAX_ITEM_NAME_LENGTH = 200;
export const MAX_ITEM_TEXT_LENGTH = 8_000;

/** What a form draws with several lines. */
export const LONG_ITEM_TEXTS = ["description", "notes"];

/** An item as it is typed; what isn't known yet is empty. */
export interface TripItemDraft {
  name: string;
  kind: string;
  legId: string;
  date: string;
  time: string;
  /** The day on which a stay ends. */
  endDate: string;
  description: string;
  notes: string;
}

interface DraftedItem {
  initial: TripOperationState;
  /** The working draft. */
  order?: TripOrder;
  /** The addition that is edited. */
  change?: PlanChange;
  /** The day to begin with. */
  date?: string | null;
  /** Somebody else has taken the addition out of the draft: saved, it is a new one. */
  isRemoved?: boolean;
}

/** A drafted item on a newer state of the trip. */
export function draftedIn(initial: TripOperationState, drafted: DraftedItem): DraftedItem {
  const order = workingTripDraft(initial.data.orders) ?? drafted.order;
  const change = order?.changes.find(({ id }) => id === drafted.change?.id);
  const isRemoved = !change && order?.id === drafted.order?.id;
  return { ...drafted, initial, order, change: change ?? drafted.change, isRemoved };
}

export function initialItem({ initial, change, date }: DraftedItem): TripItemDraft {
  const details = change?.operation === "remove" ? undefined : change?.details;
  const route = initial.observed.route ?? [];
  // The leg may have been taken out of the route since.
  const isOnRoute = route.length === 0 || route.some(({ id }) => id === details?.legId);
  return {
    name: details?.name ?? "",
    kind: details?.kind ?? "",
    legId: (isOnRoute && details?.legId) || (route.length === 1 && route[0]?.id) || "",
    date: (change ? change.after?.date : date) ?? "",
    time: change?.after?.time ?? "",
    endDate: details?.endDate ?? "",
    description: details?.description ?? "",
    notes: details?.notes ?? "",
  };
}

/** What the form says, by its labels. */
export function itemTexts(item: TripItemDraft, { observed }: TripOperationState, t: Translate): FieldTexts {
  const { name, legId, date, time, endDate, description, notes } = item;
  return {
    [t("tripWizard.name")]: name,
    [t("tripFlow.leg")]: observed.route?.find(({ id }) => id === legId)?.label ?? "",
    [t("tripWizard.date")]: date,
    [t("tripOps.serviceTime")]: time,
    [t("tripLibrary.departure")]: endDate,
    [t("tripLibrary.description")]: description,
    [t("tripLibrary.notes")]: notes,
  };
}

/** What is sent to put the item into the draft, or to open one with it. Under another name it is another thing. */
export function itemValues(
  item: TripItemDraft,
  { order, change, isRemoved }: DraftedItem,
  t: Translate,
): Record<string, unknown> {
  const name = item.name.trim();
  const library = change?.details?.name === name ? change.details.library : undefined;
  return {
    ...item,
    ...(library && { library }),
    name,
    endDate: item.kind === "lodging" ? item.endDate : "",
    itemId: (!isRemoved && change?.id) || "",
    reason: order?.reason ?? t("tripWizard.defaultReason"),
    workStart: order?.workStart ?? "",
    workEnd: order?.workEnd ?? "",
  };
}

const KNOWN_KINDS = new Map<string, { label: TextKey; hint: TextKey }>([
  ["lodging", { label: "tripWizard.hotel", hint: "tripWizard.hotelHint" }],
  ["dining", { label: "tripWizard.dining", hint: "tripWizard.diningHint" }],
  ["experience", { label: "tripWizard.experience", hint: "tripWizard.experienceHint" }],
  ["transport", { label: "tripWizard.transport", hint: "tripWizard.transportHint" }],
]);

export interface ItemKind {
  key: string;
  label: string;
  hint?: string;
}

export const itemKindOptions = ({ entities }: ZolModel) =>
  entities.find(({ key }) => key === "trip_item")?.fields.kind?.options ?? [];

/** The kinds of items that the workspace has. */
export function itemKinds(model: ZolModel, t: Translate): ItemKind[] {
  return itemKindOptions(model).map(({ key, label }) => {
    const known = KNOWN_KINDS.get(key);
    return known ? { key, label: t(known.label), hint: t(known.hint) } : { key, label };
  });
}

/** The words for one kind, which the workspace may no longer have. */
export function itemKindLabel(kinds: ItemKind[], kind: string, t: Translate): string {
  const known = KNOWN_KINDS.get(kind);
  return known ? t(known.label) : (kinds.find(({ key }) => key === kind)?.label ?? "");
}
