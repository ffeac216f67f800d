import type { FlatRow, MoneyObligation, TravelOperations } from "@shared/records/travel-operations";
import { compareBudget } from "@shared/travel/budget-comparison";
import { travelText } from "@shared/travel/travel-values";
import { useTranslation } from "react-i18next";

interface BudgetVarianceProps {
  budget: FlatRow;
  records: TravelOperations["records"];
  obligations: MoneyObligation[];
  /** Words an amount, in the smallest unit of its currency. */
  fmt(minor: number | null, currency: string): string;
}

/** How the charges agreed so far compare with a line of the budget. */
export function BudgetVariance({ budget, records, obligations, fmt }: BudgetVarianceProps) {
  const { t } = useTranslation();
  const { agreed, paid, variance, remaining, untracked } = compareBudget(budget, records, obligations);
  const amount = (minor: number) => fmt(minor, travelText(budget, "currency"));
  return (
    <div className="small quiet">
      <p>{t("travelOps.budgetVariance", { agreed: amount(agreed), variance: amount(variance) })}</p>
      <p>{t("travelOps.remaining", { paid: amount(paid), remaining: amount(remaining) })}</p>
      {untracked > 0 && <p className="warn">{t("travelOps.untrackedCosts", { count: untracked })}</p>}
    </div>
  );
}
