import type { FlatRow, MoneyObligation, TravelOperations } from "@shared/records/travel-operations";

interface BudgetVarianceProps {
  budget: FlatRow;
  records: TravelOperations["records"];
  obligations: MoneyObligation[];
  /** Words an amount, in the smallest unit of its currency. */
  fmt(minor: number | null, currency: string): string;
}

/** How the charges agreed so far compare with a line of the budget. */
export function BudgetVariance(_props: BudgetVarianceProps) {
  return null;
}
