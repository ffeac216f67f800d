import type { TripOrder } from "@shared/records/trip-operation-state";
import { useTranslation } from "react-i18next";

/** What a change order is called: by its own number until an approval makes it a version of the plan. */
export function TripOrderTitle({ order }: { order: TripOrder }) {
  const { t } = useTranslation();
  const { status, kind, number, version = number } = order;
  if (status === "cancelled") return t("tripDraft.discardedVersion", { version: number });
  if (number === 0) return t("tripDraft.initialVersion");
  return t(kind === "initial" ? "tripDraft.initialApprovedVersion" : "tripDraft.changeVersion", { version });
}
