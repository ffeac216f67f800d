/*
 * Lists past merchandise orders, newest first, and lets the user put one of their items on the
 * list again. The orders come from the view's sources, and the month that narrows them from the
 * plan's store. Buying again goes the other way, through the plan, and leaves the order as it is.
 */
import { classify, type GroceryOrder } from "@morlex/planning";
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { dollars } from "./grocery-labels";
import type { GroceryPlan } from "./grocery-plan";
import { MonthFilter } from "./month-filter";
import type { GroceryView } from "./week-view";

export function OrderHistory({ plan, view }: { plan: GroceryPlan; view: GroceryView }) {
  const { t } = useTranslation();
  const month = useStore(plan.store, (state) => state.month);
  const { orders } = view.state.sources;
  // Both counts in the heading are taken before the month is applied, so they stay the same
  // whichever month is chosen. Prepaid orders are counted but not listed.
  const merchandise = orders.filter(({ kind }) => kind === "merchandise");
  const prepaid = orders.filter(({ kind }) => kind === "prepaid").length;
  // Dates compare as text, which works because they run from year to day. `filter` has made a new
  // array, so sorting in place leaves the view's orders alone, and orders of the same day keep
  // their order.
  const shown = merchandise
    .filter(({ date }) => date.startsWith(month))
    .sort((a, b) => (a.date === b.date ? 0 : a.date < b.date ? 1 : -1));
  return (
    <section>
      <Head
        of="tab"
        title={t("groceries.orderHistory")}
        line={t("groceries.historyHelp", { count: merchandise.length, prepaid })}
      />
      <MonthFilter plan={plan} allLabel={t("groceries.allHistory")} />
      {shown.map((order) => (
        <Order key={order.id} order={order} plan={plan} view={view} />
      ))}
    </section>
  );
}

interface OrderProps {
  order: GroceryOrder;
  plan: GroceryPlan;
  view: GroceryView;
}

function Order({ order, plan, view: { week, canEdit } }: OrderProps) {
  const { t, i18n } = useTranslation();
  const { id, date, merchant, totalCents, refundCents, status, evidence, items } = order;
  // Null is an amount that nobody knows, while 0 is a real amount and is shown as money.
  const money = (cents: number | null) =>
    cents === null ? t("groceries.unknown") : dollars(cents, i18n.language);

  function buyAgain(name: string) {
    // First, since a new week may have begun meanwhile.
    plan.showTab("current");
    // The group is worked out from the name, and the quantity of the old order isn't carried over.
    plan.add({ name, group: classify(name) });
  }

  // The items are keyed by their index, as the same name may occur twice in an order. Without a
  // week there is nothing to add to, so the buttons are disabled then too.
  return (
    <Disclosure title={`${date} · ${merchant}`} note={`${money(totalCents)} · ${status}`}>
      <p className="quiet">{t("groceries.orderId", { id })}</p>
      <p className="quiet">{t("groceries.refund", { amount: money(refundCents) })}</p>
      <p className="quiet">{evidence}</p>
      {items.length === 0 && <p>{t("groceries.itemsUnavailable")}</p>}
      <Items>
        {items.map(({ name, quantity }, index) => (
          <Item
            key={index}
            title={`${name} · ${quantity}`}
            actions={
              <Button
                size="short"
                aria-label={`${t("groceries.buyAgain")}: ${name}`}
                disabled={!canEdit || !week}
                onClick={() => buyAgain(name)}
              >
                {t("groceries.buyAgain")}
              </Button>
            }
          />
        ))}
      </Items>
    </Disclosure>
  );
}
