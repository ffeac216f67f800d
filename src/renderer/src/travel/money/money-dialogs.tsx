/*
 * Turns the dialog that a money view asked for into the component that shows it. MoneyDialog is a
 * union told apart by its kind, and each member carries only what is special to that dialog.
 * MoneyDialogs adds the client id where one is used, a way to refresh, and the common props.
 */
import type { FlatRow, MoneyInvoice, MoneyObligation } from "@shared/records/travel-operations";
import { travelText } from "@shared/travel/travel-values";
import { TravelOperationForm } from "../forms/travel-operation-form";
import type { TravelOperationSpec } from "../forms/travel-operation-spec";
import { ClientPaymentMethodDialog } from "./dialogs/client-payment-method-dialog";
import { InstallmentDialog } from "./dialogs/installment-dialog";
import { InvoiceDialog } from "./dialogs/invoice-dialog";
import type { MoneyDialogProps } from "./dialogs/money-dialog-props";
import { TravelPaymentDialog } from "./dialogs/travel-payment-dialog";

/**
 * A payment opened from the payment history carries the refunded payment in refund; one opened
 * from a fee carries fee and feeClient instead.
 */
export type MoneyDialog =
  | { kind: "payment"; refund?: FlatRow; fee?: FlatRow; feeClient?: FlatRow }
  | { kind: "card" }
  | { kind: "form"; spec: TravelOperationSpec }
  | { kind: "installments"; obligation: MoneyObligation }
  | { kind: "invoice"; legacy?: MoneyInvoice };

interface MoneyDialogsProps extends MoneyDialogProps {
  dialog: MoneyDialog;
  clientId: string;
  refresh(): void;
}

/** The one dialog that a money view has open. */
export function MoneyDialogs({ dialog, clientId, refresh, ...common }: MoneyDialogsProps) {
  // Each case sees only the fields of its own kind. There is no default, so a new kind needs a
  // case of its own here.
  switch (dialog.kind) {
    case "payment":
      return (
        <TravelPaymentDialog
          {...common}
          clientId={clientId}
          refresh={refresh}
          refund={dialog.refund}
          fee={dialog.fee}
          feeClient={dialog.feeClient}
        />
      );
    case "card": {
      // The name is read from the records on each render. An id that matches no client, such as an
      // empty one, gives an empty name.
      const client = common.state.data.operations.records.client?.find(({ id }) => id === clientId);
      return (
        <ClientPaymentMethodDialog
          {...common}
          clientId={clientId}
          clientName={client ? travelText(client, "name") : ""}
          saved={refresh}
        />
      );
    }
    case "form":
      return <TravelOperationForm {...common} refresh={refresh} spec={dialog.spec} />;
    case "installments":
      return <InstallmentDialog {...common} refresh={refresh} obligation={dialog.obligation} />;
    case "invoice":
      return <InvoiceDialog {...common} clientId={clientId} refresh={refresh} legacy={dialog.legacy} />;
  }
}
