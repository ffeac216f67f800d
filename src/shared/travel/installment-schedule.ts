import type { FlatRow, MoneyObligation } from "@shared/records/travel-operations";
import { fromMinor, toMinor, travelNumber, travelText } from "./travel-values";

/** How the installments of a charge are written: in its currency, or as percentages of it. */
export type ScheduleMode = "amount" | "percentage";

export interface InstallmentDraft {
  name: string;
  due_date: string;
  amount: string;
}

/** More than the noise of adding up. */
const NOISE = 1e-6;

/** The installments that a charge has now. */
export const activeInstallments = (rows: FlatRow[] = [], { id, currency }: MoneyObligation) =>
  rows
    .filter((row) => row.obligation_id === id && row.status === "active")
    .map(
      (row): InstallmentDraft => ({
        name: travelText(row, "name"),
        due_date: travelText(row, "due_date"),
        amount: String(fromMinor(travelNumber(row, "amount_minor") ?? 0, currency)),
      }),
    );

export function scheduleTotals(rows: InstallmentDraft[], mode: ScheduleMode, charge: MoneyObligation) {
  const total = rows.reduce((sum, { amount }) => sum + Number(amount), 0);
  const expected = mode === "percentage" ? 100 : fromMinor(charge.total_minor, charge.currency);
  const isComplete =
    rows.length > 0 &&
    Math.abs(total - expected) <= NOISE &&
    rows.every(({ name, due_date, amount }) => name && due_date && Number(amount) > 0);
  return { total: Number(total.toFixed(6)), expected, isComplete };
}

/** Fails for an amount that the currency doesn't have. */
export const scheduleValues = (rows: InstallmentDraft[], mode: ScheduleMode, charge: MoneyObligation) => ({
  obligation_id: charge.id,
  installments: rows.map(({ name, due_date, amount }) => ({
    name,
    due_date,
    ...(mode === "percentage"
      ? { basis_points: Math.round(Number(amount) * 100) }
      : { amount_minor: toMinor(amount, charge.currency) }),
  })),
});
