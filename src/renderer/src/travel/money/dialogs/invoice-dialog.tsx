/*
 * Prepares an invoice from a client's existing charges, or links a legacy invoice to them. The
 * draft lives in useBasis, and the charge list is worked out anew on each render from the basis's
 * operations and the draft's client and currency. Ticking a charge adds a line to the draft, and
 * the amount field beside it edits that line. Saving turns the draft into values with amounts in
 * minor units and sends them against the same basis that the list was drawn from. With a legacy
 * invoice, number and due date are locked and another action is sent.
 */
import { Checkbox } from "@renderer/kit/checkbox";
import { Field } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { SelectField } from "@renderer/kit/select-field";
import { OperationDialog } from "@renderer/records/operations/operation-dialog";
import { sendOperation } from "@renderer/records/operations/send-operation";
import { useBasis } from "@renderer/records/operations/use-basis";
import type { MoneyInvoice } from "@shared/records/travel-operations";
import { amountStep, minorText, rowOptions, sameRow, travelText } from "@shared/travel/travel-values";
import { useTranslation } from "react-i18next";
import { CurrencyField } from "../../forms/currency-field";
import {
  billedCharges,
  type InvoiceDraft,
  invoiceableCharges,
  invoiceClients,
  invoiceValues,
  openingInvoice,
  openLines,
  withCharge,
} from "./invoice-form";
import type { MoneyDialogProps } from "./money-dialog-props";

interface InvoiceDialogProps extends MoneyDialogProps {
  /** May be empty. */
  clientId: string;
  /** An invoice from before charges were tracked, which is linked to them. */
  legacy?: MoneyInvoice;
  /**
   * Runs after a successful save only; closing the dialog doesn't call it.
   */
  refresh(): void;
}

/** Prepares an invoice for charges that exist. */
export function InvoiceDialog({
  workspaceId,
  model,
  state,
  clientId,
  legacy,
  close,
  refresh,
}: InvoiceDialogProps) {
  const { t, i18n } = useTranslation();
  const {
    basis,
    renew,
    fields: draft,
    setFields: setDraft,
  } = useBasis(workspaceId, state, {
    model,
    // Typed lines keep their charges and order, but each amount is set back to what is open in
    // these operations. If a charge of 50000 minor units has 20000 invoiced by now, its line
    // becomes 300 in a currency with two decimals, whatever was typed. On the first call nothing
    // is typed, so there are no lines. Client, number and currency come from the legacy invoice as
    // found in these operations, with the given client and the model's currency as fallbacks.
    fieldsOf({ data: { operations } }, typed?: InvoiceDraft) {
      const invoice = legacy && sameRow(operations.money.invoices, legacy);
      const lines = openLines(typed?.lines ?? [], operations);
      return { ...openingInvoice(clientId, invoice, model), lines };
    },
    textsOf: ({ number }) => ({ [t("travelOps.invoiceNumber")]: number }),
  });
  const { client_id, number, currency, due_date, lines } = draft;
  // Read from the basis, not from the state prop, because the save is sent against the basis too:
  // what is offered and what is sent must rest on the same data.
  const { operations } = basis.data;
  // Merges into the current draft, so fields that aren't named stay. Whoever changes client or
  // currency must also empty the lines: the list shows only charges that match both, and a line
  // left over would be sent without being visible.
  const edit = (changes: Partial<InvoiceDraft>) => setDraft((current) => ({ ...current, ...changes }));
  // Maps in place, so the order of ticking is kept. The amount stays text here and is converted
  // only when the values are made.
  const setAmount = (id: string, amount: string) =>
    edit({ lines: lines.map((line) => (line.obligation_id === id ? { ...line, amount } : line)) });

  // Invoice lines and those adjustments that name an invoice both count as invoiced: a line of
  // 20000 with an adjustment of -5000 gives 15000.
  const charges = billedCharges(invoiceableCharges(operations.money.obligations, draft), operations);
  // Only a sort key: charges billed in full, or beyond, go below the others, and the stable sort
  // keeps the order within both groups. They can still be ticked, and then begin at 0.
  const isDone = ({ charge, invoiced }: (typeof charges)[number]) => invoiced.minor >= charge.total_minor;

  return (
    <OperationDialog
      workspaceId={workspaceId}
      title={t("travelOps.prepareInvoice")}
      hint={t("travelOps.sameCharge")}
      invalidHint={t("workspaceOps.invalidValues")}
      blocked={!(number || legacy) || !client_id || lines.length === 0}
      save={(requestId) =>
        sendOperation(workspaceId, basis, {
          requestId,
          action: legacy ? "adopt-legacy-invoice" : "prepare-invoice",
          // A function, so the conversion to minor units, which can fail, waits until the values
          // are asked for. The blocked check above looks only at whether number, client and lines
          // are there, not at the amounts.
          values: () => invoiceValues(draft, legacy),
        })
      }
      renew={renew}
      onSaved={refresh}
      close={close}
    >
      <SelectField
        label={t("travelOps.client")}
        required
        value={client_id}
        options={[{ value: "", label: t("travelOps.choose") }, ...rowOptions(invoiceClients(operations))]}
        onChange={(next) => edit({ client_id: next, lines: [] })}
      />
      <Field
        label={t("travelOps.invoiceNumber")}
        required
        // An invoice that is only linked keeps what it says.
        disabled={legacy !== undefined}
        value={number}
        onChange={({ target }) => edit({ number: target.value })}
      />
      <CurrencyField
        span="short"
        value={currency}
        onChange={(chosen) => edit({ currency: chosen, lines: [] })}
      />
      <Field
        label={t("travelOps.dueDate")}
        span="short"
        type="date"
        disabled={legacy !== undefined}
        value={legacy ? travelText(legacy, "due_date") : due_date}
        onChange={({ target }) => edit({ due_date: target.value })}
      />
      {client_id && currency && lines.length === 0 && (
        <p className="hint" data-span="full" role="status">
          {charges.length === 0
            ? t("travelOps.noChargesInCurrency", { currency })
            : t("travelOps.tickCharge")}
        </p>
      )}
      {charges
        .toSorted((a, b) => Number(isDone(a)) - Number(isDone(b)))
        .map(({ charge, invoiced }) => {
          // The line itself is the ticked state. Unticking drops it with its typed amount; ticking
          // again appends a new one at the end, with the open part as its amount.
          const line = lines.find(({ obligation_id }) => obligation_id === charge.id);
          return (
            <Fields key={charge.id} data-span="full">
              <Checkbox
                className="self-center"
                label={
                  <span className="wrap-anywhere">
                    {travelText(charge, "name")}
                    {invoiced.numbers.length > 0 && (
                      <span className="small quiet">
                        {" "}
                        {t("travelOps.invoicedOn", {
                          amount: minorText(invoiced.minor, charge.currency, i18n.language),
                          numbers: invoiced.numbers.join(", "),
                        })}
                      </span>
                    )}
                  </span>
                }
                checked={line !== undefined}
                onChange={(isTicked) => edit({ lines: withCharge(draft, charge, isTicked, invoiced.minor) })}
              />
              {line && (
                <Field
                  aria-label={t("travelOps.lineAmount")}
                  span="short"
                  type="number"
                  min={amountStep(currency)}
                  step={amountStep(currency)}
                  value={line.amount}
                  onChange={({ target }) => setAmount(charge.id, target.value)}
                />
              )}
            </Fields>
          );
        })}
    </OperationDialog>
  );
}
