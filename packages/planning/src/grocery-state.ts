import type { GroceryGroup } from "./classify";
import type { GroceryOrder, GrocerySources } from "./sources";

export type FeedbackKind = "repeat" | "avoid" | "too_much" | "ran_out";

export interface GroceryItem {
  id: string;
  name: string;
  group: GroceryGroup;
  /** An item of quantity 0 stays on the list and counts as not bought. */
  quantity: number;
  unit: string;
  priceCents: number | null;
  priceDate: string | null;
  reason: "history" | "rotation" | "staple" | "stock" | "manual" | "reminder" | `feedback:${FeedbackKind}`;
  /** Added or edited by the household: survives new suggestions. */
  pinned: boolean;
  stockUnknown: boolean;
}

export interface HouseholdContext {
  people: number;
  awayDays: number;
  awayPersonDays?: number;
  guestMeals: number;
  skip: boolean;
  reason: string;
}

export interface GroceryDraft {
  items: GroceryItem[];
  context: HouseholdContext;
  /** Ids of items that the household took off the list. */
  removed: string[];
  notes: string;
}

/** What a week's plan depends on. */
export interface RelevantSource {
  calendar: GrocerySources["calendar"];
  stock: StockObservation[];
  reminders: GrocerySources["reminders"];
  orders: GroceryOrder[];
  feedback?: ItemFeedback[];
}

export interface GroceryVersion {
  number: number;
  actor: string;
  acceptedAt: string;
  draft: GroceryDraft;
  source: RelevantSource;
}

export interface GroceryWeek {
  /** A Sunday. */
  start: string;
  merchant: string;
  draft: GroceryDraft;
  /** Oldest first; the last one is in force. */
  versions: GroceryVersion[];
}

export interface StockObservation {
  name: string;
  unit: string;
  onHand: number | null;
  inbound: number | null;
  observedAt?: string;
}

export interface ItemFeedback {
  week: string;
  note: string;
  kind: FeedbackKind;
  itemId: string;
  item: GroceryItem;
}

/** Without a kind it is a general note. */
export type GroceryFeedback = ItemFeedback | { week: string; note: string; kind?: undefined };

export interface GroceryPolicy {
  people: number;
  /** The day from which the weeks of the rotation are counted. */
  anchor: string;
  capCents: number;
}

export interface GroceryState {
  format: 1;
  revision: number;
  weeks: GroceryWeek[];
  stock: StockObservation[];
  sources: GrocerySources;
  feedback?: GroceryFeedback[];
  policy: GroceryPolicy;
}
