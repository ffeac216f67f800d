import { GROUPS, type GroceryGroup, type GroceryItem } from "@morlex/planning";
import type { Choice } from "@renderer/kit/choice";
import type { Translate } from "@shared/i18n/translate";
import { formatMoney } from "@shared/util/money";

export const groupLabel = (group: GroceryGroup, t: Translate) => t(`groceries.${group}`);

export const groupChoices = (t: Translate): Choice<GroceryGroup>[] =>
  GROUPS.map((value) => ({ value, label: groupLabel(value, t) }));

export const FEEDBACK_KINDS = ["repeat", "avoid", "too_much", "ran_out"] as const;

const feedbackKindOf = (kind: unknown) => FEEDBACK_KINDS.find((known) => known === kind);

export function feedbackLabel(kind: string | undefined, t: Translate): string {
  const known = feedbackKindOf(kind);
  return known ? t(`groceries.feedbackChoices.${known}`) : t("groceries.generalNote");
}

export const feedbackChoices = (t: Translate) =>
  (["", ...FEEDBACK_KINDS] as const).map((value) => ({ value, label: feedbackLabel(value, t) }));

const REASON_KEYS = {
  history: "groceries.fromHistory",
  rotation: "groceries.forVariety",
  stock: "groceries.stockApplied",
  staple: "groceries.regularStaple",
  reminder: "groceries.fromReminders",
  manual: "groceries.yourChoice",
} as const;

export function reasonLabel(reason: GroceryItem["reason"], t: Translate): string {
  const [, kind] = reason.split("feedback:");
  if (kind !== undefined) return t("groceries.fromFeedback", { choice: feedbackLabel(kind, t) });
  return t(REASON_KEYS[reason as keyof typeof REASON_KEYS] ?? REASON_KEYS.manual);
}

export const amountOf = (item: GroceryItem | null) => (item ? `${item.quantity} ${item.unit}` : "—");

export const dollars = (cents: number, language: string) => formatMoney(cents / 100, "USD", language);

const ERROR_KEYS = {
  conflict: "groceries.conflict",
  "access-denied": "groceries.accessDenied",
  disconnected: "groceries.disconnected",
} as const;

export const errorLabel = (code: string, t: Translate) =>
  t(ERROR_KEYS[code as keyof typeof ERROR_KEYS] ?? "groceries.unavailable");
