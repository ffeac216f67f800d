import { own, valueText } from "@renderer/records/display-value";
import type { Translate } from "@shared/i18n/translate";
import type { ZolRecord } from "@shared/records/zol-record";

const PLAN_STATES = {
  needs_review: { variant: "warn", label: "groceries.changed" },
  accepted: { variant: "good", label: "groceries.accepted" },
  outline: { variant: undefined, label: "groceries.outline" },
} as const;

const storedState = (week: ZolRecord) => valueText(week, "plan_status");

/** How far the grocery plan of a week has come, as the household's records tell. */
export const planState = (week: ZolRecord) => own(PLAN_STATES, storedState(week)) ?? PLAN_STATES.outline;

export const planStateText = (week: ZolRecord, t: Translate): string =>
  t(storedState(week) ? planState(week).label : "groceries.unknown");
