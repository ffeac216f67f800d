/*
 * Shows a week's household figures as a form and turns each change into an edit of the plan. Apart
 * from the text being typed in a number field, no state is kept here: a value goes out through
 * `plan.edit` and shows once it comes back in `context`. Figures and the skip box go through
 * `editContext`, while the reason is written straight into the draft. `memo` spares a render as
 * long as the props are the same objects.
 */
import type { HouseholdContext as Context } from "@morlex/planning";
import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { Field } from "@renderer/kit/field";
import { Head } from "@renderer/kit/head";
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { editContext } from "./draft-edits";
import styles from "./groceries.module.css";
import type { GroceryPlan } from "./grocery-plan";
import { NumberField } from "./number-field";

interface HouseholdContextProps {
  context: Context;
  canEdit: boolean;
  plan: GroceryPlan;
}

/**
 * `field` is a key of the week's context, and `as const` keeps it a literal so that
 * `context[field]` type-checks. The ceiling of 210 equals 30 people times 7 days, so raise it
 * along with either. What else a row holds, such as `step`, is spread onto its NumberField.
 */
const AMOUNTS = [
  { field: "people", label: "groceries.peopleLabel", min: 1, max: 30, step: 1 },
  { field: "awayDays", label: "groceries.awayDays", "data-unit": "day", min: 0, max: 7, step: 0.5 },
  { field: "awayPersonDays", label: "groceries.awayPersonDays", min: 0, max: 210, step: 0.5 },
  { field: "guestMeals", label: "groceries.guestMeals", min: 0, max: 500, step: 1 },
] as const;

/** Who eats at home this week. The suggestions follow at once. */
export const HouseholdContext = memo(function HouseholdContext({
  context,
  canEdit,
  plan,
}: HouseholdContextProps) {
  const { t } = useTranslation();
  // `change` holds just the field that was touched, such as `{ guestMeals: 4 }`.
  const edit = (change: Partial<Context>) => plan.edit((week, state) => editContext(state, week, change));

  /** A reason changes nothing about what is needed. */
  const explain = (reason: string) =>
    plan.edit(({ draft }) => ({ ...draft, context: { ...draft.context, reason } }));

  return (
    <section>
      <Head of="group" title={t("groceries.householdThisWeek")} />
      <fieldset className="grid grid-cols-[minmax(0,1fr)] gap-3" disabled={!canEdit}>
        {AMOUNTS.map(({ field, label, ...range }) => (
          <NumberField
            key={field}
            label={t(label)}
            className={styles.amount}
            {...range}
            value={context[field] ?? 0}
            onChange={(value) => edit({ [field]: value })}
          />
        ))}
        <p className="small quiet">{t("groceries.contextHelp")}</p>
        <Checkbox
          label={t("groceries.skipWeek")}
          checked={context.skip}
          onChange={(skip) => edit({ skip })}
        />
        <Field
          label={t("groceries.adjustmentReason")}
          maxLength={1000}
          value={context.reason}
          onChange={({ target }) => explain(target.value)}
        />
        <Button className="justify-self-start" onClick={plan.suggest}>
          {t("groceries.updateSuggestions")}
        </Button>
        <p className="small quiet">{t("groceries.pinnedHelp")}</p>
      </fieldset>
    </section>
  );
});
