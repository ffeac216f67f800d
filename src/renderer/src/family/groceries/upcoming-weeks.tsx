/*
 * Shows the weeks from the running one on, narrowed to the month in the plan's store, and offers
 * to extend the year. Cards and filter are shared with the past views, so a month chosen there
 * still applies here.
 */
import { localToday, weekStart } from "@morlex/planning";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import type { GroceryPlan } from "./grocery-plan";
import { MonthFilter } from "./month-filter";
import { WeekCards } from "./week-cards";
import type { GroceryView } from "./week-view";

/** The outlines from this week on. */
export function UpcomingWeeks({ plan, view }: { plan: GroceryPlan; view: GroceryView }) {
  const { t } = useTranslation();
  const month = useStore(plan.store, (state) => state.month);
  const thisWeek = weekStart(localToday());
  // Both tests must hold. In a week that began on the last day of a month, choosing the next month
  // hides it, since only its start counts.
  const weeks = view.state.weeks.filter(({ start }) => start >= thisWeek && start.startsWith(month));
  // Extending is a command to the plan that starts from today, and it has to wait until the draft
  // has no unsaved edits.
  return (
    <section>
      <Head of="tab" title={t("groceries.yearAhead")} line={t("groceries.futureHelp")} />
      <MonthFilter plan={plan} allLabel={t("groceries.wholeYear")}>
        <Button
          className="end"
          disabled={!view.canEdit || view.isDirty}
          onClick={() => plan.command({ type: "initialize", start: localToday() })}
        >
          {t("groceries.extendYear")}
        </Button>
      </MonthFilter>
      <WeekCards weeks={weeks} view={view} plan={plan} />
    </section>
  );
}
