/*
 * Narrows a list to one month, which lives in the plan's store so that several views can share it.
 * The input gives year and month as text, and the lists keep the dates that start with it. An
 * emptied input gives empty text, which every date starts with, so all of them show.
 */
import { Button } from "@renderer/kit/button";
import { Field } from "@renderer/kit/field";
import { Toolbar } from "@renderer/kit/toolbar";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import type { GroceryPlan } from "./grocery-plan";

interface MonthFilterProps {
  plan: GroceryPlan;
  /** Names the button that shows every month. */
  allLabel: string;
  children?: ReactNode;
}

/** Past and Upcoming show the same month. */
export function MonthFilter({ plan, allLabel, children }: MonthFilterProps) {
  const { t } = useTranslation();
  // Through the store, only another month renders this again, not an edit of the draft.
  const month = useStore(plan.store, (state) => state.month);
  return (
    <Toolbar className="mb-4">
      <Field
        type="month"
        className="max-w-48!"
        aria-label={t("groceries.month")}
        value={month}
        onChange={({ target }) => plan.set({ month: target.value })}
      />
      <Button onClick={() => plan.set({ month: "" })}>{allLabel}</Button>
      {children}
    </Toolbar>
  );
}
