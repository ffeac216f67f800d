/*
 * Describes three forms of a client's account as data: recording that an invoice was issued,
 * reconciling an opening balance and saving the billing contact. `fields` are what the user fills
 * in, `initial` their starting values, and `extra` carries the id of the invoice or client that
 * the action concerns. Nothing is sent from here.
 */
import type { MoneyInvoice } from "@shared/records/travel-operations";
import { travelText } from "@shared/travel/travel-values";
import type { TravelOperationSpec } from "../forms/travel-operation-spec";
import { dateField, evidenceField, type MoneyForms } from "./money-forms";
import { originalAllocationField } from "./payment-forms";

/** Notes that an invoice went out, which happens elsewhere. */
export const issue = (forms: MoneyForms, invoice: MoneyInvoice): TravelOperationSpec => ({
  action: "issue-invoice",
  title: forms.t("travelOps.recordIssuance"),
  hint: forms.t("travelOps.externalIssuance"),
  fields: [dateField(forms), evidenceField(forms)],
  initial: { date: forms.today },
  extra: { invoice_id: invoice.id },
});

/** Explains a part of what an old invoice had open by a payment that is known. */
export function reconcile(forms: MoneyForms, invoice: MoneyInvoice): TravelOperationSpec {
  const { t, records } = forms;
  // Offers only payments of the invoice's own client that aren't tied to an invoice yet. Without
  // any allocation records this is undefined, which is passed on as it is.
  const free = records.money_allocation?.filter(
    ({ client_id, invoice_id }) => client_id === invoice.client_id && !invoice_id,
  );
  return {
    action: "reconcile-opening",
    title: t("travelOps.reconcileOpening"),
    hint: t("travelOps.reconcileHint"),
    fields: [originalAllocationField(forms, "allocation_id", free), evidenceField(forms)],
    extra: { invoice_id: invoice.id },
  };
}

/** Whom the client's invoices go to. */
export function billingContact({ t, records, clientId }: MoneyForms): TravelOperationSpec {
  // Takes the first client record. An empty one stands in when there is none, so the form can
  // still be built.
  const client = records.client?.[0] ?? {};
  return {
    action: "save-billing-contact",
    title: t("travelOps.billingContact"),
    fields: [
      { key: "name", label: t("travelOps.contactName"), required: true },
      { key: "email", label: t("travelOps.contactEmail") },
      { key: "source", label: t("travelOps.source"), required: true },
    ],
    initial: {
      name: travelText(client, "billing_contact"),
      email: travelText(client, "billing_email"),
      source: travelText(client, "billing_reference"),
    },
    extra: { client_id: clientId },
  };
}
