/*
 * Shows the placeholder for an empty plan, with texts about starting an itinerary when the plan
 * number is 0 and about an empty plan otherwise.
 */
import { EmptyState } from "@renderer/kit/empty-state";
import { CalendarPlus } from "lucide-react";
import { useTranslation } from "react-i18next";

/** `current` is the number of the plan in force. */
export function EmptyPlan({ current }: { current: number }) {
  const { t } = useTranslation();
  const isFirst = current === 0;
  return (
    <EmptyState icon={CalendarPlus} title={t(isFirst ? "tripOps.startItinerary" : "tripOps.emptyPlan")}>
      {t(isFirst ? "tripOps.startItineraryHint" : "tripOps.emptyPlanHint")}
    </EmptyState>
  );
}
