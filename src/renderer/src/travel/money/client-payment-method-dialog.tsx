import type { FlatRow } from "@shared/records/travel-operations";
import type { TravelOperationsState } from "@shared/records/zol-operations";
import type { MoneyDialogProps } from "./money-dialog-props";

interface ClientPaymentMethodDialogProps extends MoneyDialogProps {
  clientId: string;
  clientName: string;
  /** The added card is missing where the reply doesn't tell which one it is. */
  saved(state: TravelOperationsState, added?: FlatRow): void;
}

/** Saves how to recognise a client's card, and never its number. */
export function ClientPaymentMethodDialog(_props: ClientPaymentMethodDialogProps) {
  return null;
}
