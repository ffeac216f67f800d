import type { FlatRow } from "@shared/records/travel-operations";
import type { MoneyDialogProps } from "./money-dialog-props";

interface TravelPaymentDialogProps extends MoneyDialogProps {
  /** Empty where the page belongs to no client. */
  clientId: string;
  refresh(): void;
  /** The payment that is given back. */
  refund?: FlatRow;
  /** The fee that is paid. */
  fee?: FlatRow;
}

/** Records money that has moved. */
export function TravelPaymentDialog(_props: TravelPaymentDialogProps) {
  return null;
}
