/*
 * Lists the trip's budget rows, each with its assumption, its amount and a `BudgetVariance` that
 * compares it with the charges agreed so far. The rows come from `records` and the charges from
 * `money.obligations`, both handed down by the page, so nothing is kept here. The button opens the
 * `budget` form.
 */
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Table, TableRow } from "@renderer/kit/table";
import { travelNumber, travelText } from "@shared/travel/travel-values";
import { useTranslation } from "react-i18next";
import { BudgetVariance } from "./budget-variance";
import { budget, budgetCategories } from "./charge-forms";
import type { MoneyPage } from "./money-page";

/** What the trip may cost, beside what was agreed. */
export function BudgetList({ records, money, forms, fmt, askForm }: MoneyPage) {
  const { t } = useTranslation();
  // A missing table is treated like an empty one, and both show the "no budget" line.
  const budgets = records.trip_budget ?? [];
  const title = t("travelOps.budgetAssumptions");
  // Built from the same choices as the form's category field, so list and form name a category
  // alike. A stored category that is no longer among them is shown by its raw value.
  const categories = new Map(budgetCategories(forms).map(({ value, label }) => [value, label]));
  const categoryLabel = (category: string) => categories.get(category) ?? category;
  return (
    <section>
      <Head title={title}>
        <Button size="short" onClick={() => askForm(budget)}>
          {t("travelOps.setBudget")}
        </Button>
      </Head>
      {budgets.length === 0 ? (
        <p className="quiet">{t("travelOps.noBudget")}</p>
      ) : (
        <Table label={title} variant="reflows">
          <tbody>
            {budgets.map((row) => (
              <TableRow
                key={row.id}
                name={`${travelText(row, "name")} · ${categoryLabel(travelText(row, "category"))}`}
                line={travelText(row, "assumption")}
              >
                <td>
                  <BudgetVariance budget={row} records={records} obligations={money.obligations} fmt={fmt} />
                </td>
                <td className="number">
                  <span className="amount">
                    {fmt(travelNumber(row, "amount_minor"), travelText(row, "currency"))}
                  </span>
                </td>
              </TableRow>
            ))}
          </tbody>
        </Table>
      )}
    </section>
  );
}
