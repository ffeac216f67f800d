import { i18n } from "@shared/i18n/translate";
import type { FlatRow, TravelOperations } from "@shared/records/travel-operations";
import { minorText, rowName, travelNumber, travelText } from "@shared/travel/travel-values";
import type { MoneyForms } from "./money-forms";

type Names = Pick<MoneyForms, "t" | "records">;

/** Words an amount, given in the smallest unit of its currency. */
export const amountText = ({ t }: Pick<MoneyForms, "t">, minor: number | null, currency: string): string =>
  minor === null ? t("travelOps.missingInformation") : minorText(minor, currency, i18n.language);

/** Which part of which payment went to which charge: an allocation has no name of its own. */
export function allocationName(forms: Names, allocation: FlatRow): string {
  const { money_transaction: payments, money_obligation: charges } = forms.records;
  const payment = payments?.find(({ id }) => id === allocation.transaction_id) ?? {};
  const charge = charges?.find(({ id }) => id === allocation.obligation_id) ?? {};
  const currency = travelText(payment, "currency") || travelText(charge, "currency");
  const amount = amountText(forms, travelNumber(allocation, "amount_minor"), currency);
  return [amount, rowName(charge), travelText(payment, "date")].filter(Boolean).join(" · ");
}

/** What doesn't add up, by the kind of fault. */
export function exceptionNames(
  forms: Names,
  { exceptions, obligations, invoices }: TravelOperations["money"],
): Map<string, string[]> {
  const { money_allocation: allocations = [], ...tables } = forms.records;
  // Should an id stand in two tables, the charge or the invoice is meant.
  const rows = [allocations, ...Object.values(tables), invoices, obligations].flat();
  const byId = new Map(rows.map((row) => [row.id, row]));
  const unnamed = new Set<unknown>(allocations);
  const nameOf = (id: string) => {
    const row = byId.get(id);
    return row && (unnamed.has(row) ? allocationName(forms, row as FlatRow) : rowName(row));
  };
  const byKind = new Map<string, string[]>();
  for (const { kind, id } of exceptions) {
    const words = kind.replaceAll(/[_-]/g, " ");
    const names = byKind.get(words) ?? [];
    names.push(...[nameOf(id) ?? ""].filter(Boolean));
    byKind.set(words, names);
  }
  return byKind;
}
