/*
 * Declares what the dialog for one charge receives: the common dialog props, the obligation and a
 * refresh callback.
 */
import type { MoneyObligation } from "@shared/records/travel-operations";
import type { MoneyDialogProps } from "./money-dialog-props";

interface InstallmentDialogProps extends MoneyDialogProps {
  obligation: MoneyObligation;
  refresh(): void;
}

/** Splits a charge into installments. */
export function InstallmentDialog(_props: InstallmentDialogProps) {
  return null;
}
