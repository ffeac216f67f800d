/*
 * Keeps the estimated cost of the week in a pinned bar, together with the buttons that save or
 * accept the plan. The figures are worked out anew from the week on each render, while the rights
 * and the state of the edits come from the view. One more flag is read straight from the plan's
 * store, since Save depends on it too.
 */
import { estimate, type GroceryWeek } from "@morlex/planning";
import { Button } from "@renderer/kit/button";
import { Toolbar } from "@renderer/kit/toolbar";
import { Check } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { dollars } from "./grocery-labels";
import { type GroceryPlan, isItemTyped } from "./grocery-plan";
import { canAccept, type GroceryView } from "./week-view";

interface WeekFooterProps {
  week: GroceryWeek;
  view: GroceryView;
  plan: GroceryPlan;
}

/** What the list would cost, and what becomes of it. */
export function WeekFooter({ week, view, plan }: WeekFooterProps) {
  const { t, i18n } = useTranslation();
  // The view has no field for this, hence the subscription to the store. It enables Save even when
  // the draft itself is not dirty.
  const hasItem = useStore(plan.store, isItemTyped);
  const { cents, unknown } = estimate(week);
  // Items with quantity 0 are left out. With three items to buy and three unknown prices there is
  // no sum worth showing, so the text says that the estimate is unknown; with two unknown it shows
  // the known amount. An empty list has 0 unknown and shows the amount too.
  const bought = week.draft.items.filter(({ quantity }) => quantity > 0).length;
  const amount = dollars(cents, i18n.language);
  const cap = dollars(view.state.policy.capCents, i18n.language);
  // Accept is not held back by unsaved edits as such: canAccept lets them through if the user may
  // also write. It refuses a plan that is busy or already accepted.
  return (
    <Toolbar pinned="high">
      <div>
        <p className="read strong" role="status">
          {unknown > 0 && unknown === bought
            ? t("groceries.estimateUnknown")
            : t("groceries.knownEstimate", { amount })}
        </p>
        <p className="small quiet">{t("groceries.estimateHelp", { count: unknown, cap })}</p>
      </div>
      <div className="ml-auto grid justify-items-end gap-1">
        <Toolbar tabIndex={-1} className="outline-none">
          <Button disabled={!view.canEdit || !(view.isDirty || hasItem)} onClick={plan.save}>
            {t("groceries.save")}
          </Button>
          <Button variant="primary" icon={Check} disabled={!canAccept(view)} onClick={plan.accept}>
            {t("groceries.acceptPlan")}
          </Button>
        </Toolbar>
        <p className="small quiet">{t("groceries.acceptHelp")}</p>
      </div>
    </Toolbar>
  );
}
