import { withNewer } from "@renderer/util/with-newer";
import type { InstallmentDraft } from "@shared/travel/installment-schedule";

export interface ScheduleRow extends InstallmentDraft {
  /** The place of one that was saved. */
  key: string;
}

export const newRow = (): ScheduleRow => ({ key: crypto.randomUUID(), name: "", due_date: "", amount: "" });

export const savedRows = (installments: InstallmentDraft[]): ScheduleRow[] =>
  installments.map((installment, place) => ({ key: String(place), ...installment }));

/**
 * The schedule as typed, on one that somebody else has saved. That makes new records of all installments, so each is known
 * again by its name, or else by its place among those that have another one now.
 */
export function withNewerRows(
  opened: ScheduleRow[],
  typed: ScheduleRow[],
  newer: ScheduleRow[],
): ScheduleRow[] {
  const left = [...opened];
  const take = (at: number) => (at < 0 ? undefined : left.splice(at, 1)[0]?.key);
  const byName = newer.map((row) => take(left.findIndex(({ name }) => name === row.name)));
  const oldKeys = byName.map((key) => key ?? take(0));
  const rekeyed = (rows: ScheduleRow[]) =>
    rows.map((row) => {
      const place = oldKeys.indexOf(row.key);
      return { ...row, key: newer[place]?.key ?? `gone-${row.key}` };
    });
  return withNewer(rekeyed(opened), rekeyed(typed), newer);
}
