/*
 * Holds the rules for the sidebar's list of collections: which entities qualify, how the picker
 * groups them, what they are called, and how the list grows or is reordered. These are plain
 * functions over arrays of keys. They return the list to use and never change the one passed in,
 * so callers hand the result on to the draft.
 */
import type { TextKey, Translate } from "@shared/i18n/translate";
import { collectionEntity } from "@shared/records/workspace-experience";
import type { ZolEntity, ZolExperience, ZolModel } from "@shared/records/zol-model";

export const MAX_NAVIGATION_ITEMS = 12;

/** The groups of the picker, in their order. */
export const NAVIGATION_GROUPS = [
  "everyday",
  "travel",
  "finance",
  "automation",
  "other",
  "advanced",
] as const;

type NavigationGroup = (typeof NAVIGATION_GROUPS)[number];

export const GROUP_TEXTS: Record<NavigationGroup, TextKey> = {
  everyday: "customization.everyday",
  travel: "customization.travel",
  finance: "customization.finance",
  automation: "customization.automation",
  other: "customization.other",
  advanced: "customization.technical",
};

/**
 * Turns a table of groups into a lookup by key: { everyday: "task file" } becomes task → everyday
 * and file → everyday. Keys are split at single spaces, and a key listed twice would take the
 * later group.
 */
const groupsOf = (groups: Partial<Record<NavigationGroup, string>>) =>
  new Map(
    Object.entries(groups).flatMap(([group, keys]) =>
      keys.split(" ").map((key) => [key, group as NavigationGroup] as const),
    ),
  );

const COMMON_GROUPS = groupsOf({
  automation: "playbook playbook_run",
  advanced: "user message notification comment consent",
  everyday: "task file",
});

const TRAVEL_GROUPS = groupsOf({
  everyday: "client traveler trip",
  travel: "trip_item place supplier trip_leg participant travel_decision travel_pack",
  finance:
    "fee time_entry invoice commission fee_installment money_obligation money_installment money_transaction trip_budget",
  advanced:
    "client_person participant_leg trip_day payment_reference money_allocation money_invoice_line money_adjustment time_session",
});

/**
 * The common table is asked first, then the travel table if the workspace is of that kind. So
 * "task" is everyday everywhere, while "trip" is everyday in a travel workspace and "other"
 * elsewhere.
 */
export function navigationGroup(key: string, kind: ZolExperience["kind"]): NavigationGroup {
  return COMMON_GROUPS.get(key) ?? (kind === "travel" ? TRAVEL_GROUPS.get(key) : undefined) ?? "other";
}

/** What can be shown as a collection. */
export function navigationOptions(model: ZolModel): ZolEntity[] {
  return model.entities.filter(({ key }) => collectionEntity(model, key));
}

/**
 * A full list, a key already present or a key that is not available leaves the list as it is and
 * returns the same array. With 11 items one more fits; with 12 none does.
 */
export function addNavigationItem(navigation: string[], key: string, available: string[]): string[] {
  const fits =
    navigation.length < MAX_NAVIGATION_ITEMS && !navigation.includes(key) && available.includes(key);
  return fits ? [...navigation, key] : navigation;
}

export function moveNavigationItem(navigation: string[], index: number, delta: number): string[] {
  const moved = navigation[index];
  const other = navigation[index + delta];
  // Stops moves past either end: index 0 with delta -1 reads navigation[-1], which is undefined.
  // Without this check, with(-1, …) would count from the end and overwrite the last item.
  if (moved === undefined || other === undefined) return navigation;
  // The two items trade places: ["a", "b", "c"] with index 2 and delta -1 becomes ["a", "c", "b"].
  return navigation.with(index, other).with(index + delta, moved);
}

/** How the sidebar calls the records of an entity. */
export function entityLabel(
  entity: ZolEntity | undefined,
  key: string,
  travel: boolean,
  t: Translate,
): string {
  if (travel && key === "fee_installment") return t("customization.feeInstallments");
  if (travel && key === "money_installment") return t("customization.paymentInstallments");
  // A key in the sidebar may have no entity in the model; it then appears under the key itself.
  return entity?.plural ?? key;
}
