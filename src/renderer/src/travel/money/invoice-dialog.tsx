import type { MoneyInvoice } from "@shared/records/travel-operations";
import type { MoneyDialogProps } from "./money-dialog-props";

interface InvoiceDialogProps extends MoneyDialogProps {
  /** May be empty. */
  clientId: string;
  /** An invoice from before charges were tracked, which is linked to them. */
  legacy?: MoneyInvoice;
  refresh(): void;
}

/** Prepares an invoice for charges that exist. */
export function InvoiceDialog(_props: InvoiceDialogProps) {
  return null;
}
