import { useTranslation } from "react-i18next";
import { addItem, type NewItem } from "./draft-edits";
import type { GroceryPlan } from "./grocery-plan";

/** Adds one of something to the selected week. */
export function useAddItem(plan: GroceryPlan) {
  const { t } = useTranslation();
  return (item: Omit<NewItem, "unit">) =>
    // The unit is stored, in the language in which it was added.
    plan.edit(({ draft }) => addItem(draft, { ...item, unit: t("groceries.itemUnit") }));
}
