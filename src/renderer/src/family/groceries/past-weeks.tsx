/*
 * Puts together the view of the past: orders, plans of earlier weeks and the household's feedback.
 * It passes the same plan and view on to its parts and picks only the earlier weeks itself. The
 * month chosen in the order history doesn't narrow the plans below it.
 */
import { localToday, weekStart } from "@morlex/planning";
import { Head } from "@renderer/kit/head";
import { useTranslation } from "react-i18next";
import { FeedbackForm } from "./feedback-form";
import { FeedbackList } from "./feedback-list";
import type { GroceryPlan } from "./grocery-plan";
import { OrderHistory } from "./order-history";
import { WeekCards } from "./week-cards";
import type { GroceryView } from "./week-view";

/** What was ordered and planned, and what the household says of it. */
export function PastWeeks({ plan, view }: { plan: GroceryPlan; view: GroceryView }) {
  const { t } = useTranslation();
  const thisWeek = weekStart(localToday());
  // The running week is not past yet. If it starts on the 8th, the week of the 1st is listed here
  // and that of the 8th is not, which leaves it to the upcoming weeks.
  const plans = view.state.weeks.filter(({ start }) => start < thisWeek);
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-10">
      <OrderHistory plan={plan} view={view} />
      {plans.length > 0 && (
        <section>
          <Head title={t("groceries.previousPlans")} />
          <WeekCards weeks={plans} view={view} plan={plan} />
        </section>
      )}
      <section>
        <Head title={t("groceries.feedbackTitle")} line={t("groceries.feedbackHelp")} />
        <FeedbackForm plan={plan} view={view} />
        <FeedbackList feedback={view.state.feedback ?? []} />
      </section>
    </div>
  );
}
