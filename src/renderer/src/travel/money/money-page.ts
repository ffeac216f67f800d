import type { FlatRow, TravelOperations } from "@shared/records/travel-operations";
import type { TravelOperationSpec } from "../forms/travel-operation-spec";
import type { MoneyDialog } from "./money-dialogs";
import type { MoneyForms } from "./money-forms";

export type InvoiceFilter = "all" | "draft" | "issued" | "partially_paid" | "paid" | "overdue";

/** What every part of a money view works with. */
export interface MoneyPage extends TravelOperations {
  forms: MoneyForms;
  /** Words an amount, given in the smallest unit of its currency. */
  fmt(minor: number | null, currency: string): string;
  invoiceFilter: InvoiceFilter;
  setInvoiceFilter(filter: InvoiceFilter): void;
  ask(dialog: MoneyDialog): void;
  askForm(make: (forms: MoneyForms) => TravelOperationSpec): void;
  openRecord(entity: string, recordId: string): void;
}

/** The rows by the value of one of their fields, for lists that look each of their own up. */
export const rowsBy = (rows: FlatRow[] = [], key: string): Map<unknown, FlatRow[]> =>
  Map.groupBy(rows, (row) => row[key]);
