/*
 * Lists what was recorded as being at home and takes a new observation. The text typed into the
 * form lives in the plan's store, so it outlasts the form itself, and `saveStock` needs no
 * arguments. The recorded list comes from the view's state instead and doesn't follow the typing.
 */
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Field } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import type { FormEvent } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import type { GroceryPlan } from "./grocery-plan";
import type { GroceryView } from "./week-view";

/** What the household has at home. The suggestions take recent amounts into account. */
export function StockCheck({ plan, view }: { plan: GroceryPlan; view: GroceryView }) {
  const { t } = useTranslation();
  // Only a missing amount reads as unknown: an `onHand` of 0 is shown as 0.
  return (
    <Disclosure title={t("groceries.stockCheck")}>
      <p className="soft">{t("groceries.stockHelp")}</p>
      <ul className="my-3">
        {view.state.stock.map(({ name, onHand, unit, observedAt }, index) => (
          <li key={index}>
            {[name, `${onHand ?? t("groceries.unknown")} ${unit}`, observedAt].filter(Boolean).join(" · ")}
          </li>
        ))}
      </ul>
      <StockForm plan={plan} view={view} />
    </Disclosure>
  );
}

function StockForm({ plan, view: { canEdit, isDirty } }: { plan: GroceryPlan; view: GroceryView }) {
  const { t } = useTranslation();
  const form = useStore(plan.store, ({ stock }) => stock);
  // Ties one input to one key of the stored form. It is spread last, so its value and handler win
  // over earlier props.
  const field = (key: keyof typeof form) => ({
    value: form[key],
    // The other keys are copied along, since `stock` is replaced as a whole. Amounts stay text
    // while they are typed.
    onChange: ({ target }: { target: HTMLInputElement }) =>
      plan.set({ stock: { ...form, [key]: target.value } }),
  });
  // The unit beside both amounts follows what is typed in the unit field. Steps of 0.25 allow 1.25
  // but not 1.3.
  const amount = { type: "number", "data-unit": form.unit, min: 0, step: 0.25 };

  function submit(event: FormEvent) {
    // Otherwise the browser would send the form itself and load the page anew.
    event.preventDefault();
    void plan.saveStock();
  }

  return (
    <form onSubmit={submit}>
      <Fields>
        <Field label={t("groceries.itemName")} required {...field("name")} />
        <Field label={t("groceries.unit")} required {...field("unit")} />
        <Field label={t("groceries.onHand")} {...amount} {...field("onHand")} />
        <Field label={t("groceries.inbound")} {...amount} {...field("inbound")} />
        <div data-span="full">
          <Button type="submit" disabled={!canEdit || isDirty}>
            {t("groceries.saveStock")}
          </Button>
        </div>
      </Fields>
    </form>
  );
}
