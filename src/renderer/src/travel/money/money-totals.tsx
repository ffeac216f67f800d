/*
 * Summarizes a money view in two ways: how many charges, payments and invoices there are, and what
 * the amounts come to in each currency. Both parts only read the page's data. Amounts of different
 * currencies are kept in separate rows and not added up.
 */
import { Fact, Facts } from "@renderer/kit/facts";
import { Table } from "@renderer/kit/table";
import { useTranslation } from "react-i18next";
import type { MoneyPage } from "./money-page";

/** How much there is of each kind. */
export function MoneyFigures({ records, money }: MoneyPage) {
  const { t } = useTranslation();
  // A reversed payment and the reversal itself both drop out of the count. With payments A and C,
  // and B reversing A, only C is left and the figure is 1. A refund still counts unless it was
  // reversed.
  const reversed = new Set(money.reversed_ids);
  const payments = records.money_transaction?.filter(
    ({ id, kind }) => kind !== "reversal" && !reversed.has(id),
  );
  return (
    <Facts variant="across">
      <Fact label={t("financeDesign.trackedCharges")}>{money.obligations.length}</Fact>
      <Fact label={t("financeDesign.paymentHistory")}>{payments?.length ?? 0}</Fact>
      <Fact label={t("operational.invoices")}>{money.invoices.length}</Fact>
    </Facts>
  );
}

/**
 * The header and the body both walk this list, which keeps each amount under its label. Each key
 * must be a field of the summary that holds an amount in the smallest unit.
 */
const TOTALS = [
  ["travel_cost_minor", "travelOps.travelCosts"],
  ["agency_fees_minor", "travelOps.agencyFees"],
  ["client_funds_held_minor", "travelOps.fundsHeld"],
  ["supplier_due_minor", "travelOps.supplierDue"],
  ["commissions_minor", "travelOps.commissions"],
  ["unapplied_minor", "travelOps.unapplied"],
] as const;

/** What it comes to, in each currency. */
export function CurrencyTotals({ money, fmt }: MoneyPage) {
  const { t } = useTranslation();
  if (money.summaries.length === 0) return null;
  return (
    <Table label={t("travelOps.currency")}>
      <thead>
        <tr>
          <th scope="col">
            <span className="sr-only">{t("travelOps.currency")}</span>
          </th>
          {TOTALS.map(([key, label]) => (
            <th key={key} scope="col" className="number">
              {t(label)}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {money.summaries.map((summary) => (
          <tr key={summary.currency}>
            <th scope="row" className="min-w-0">
              {summary.currency}
            </th>
            {TOTALS.map(([key]) => (
              <td key={key} className="number">
                {fmt(summary[key], summary.currency)}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </Table>
  );
}
