import type { FlatRow } from "@shared/records/travel-operations";
import { clientPaymentMethods, toMinor, travelText } from "./travel-values";

export const PAYMENT_FLOWS = [
  "client_receipt",
  "fee_receipt",
  "direct_payment",
  "supplier_disbursement",
  "retainer",
  "commission_receipt",
] as const;

export type PaymentFlow = (typeof PAYMENT_FLOWS)[number];

/** A payment as it is typed. */
export interface PaymentDraft {
  client_id: string;
  name: string;
  kind: PaymentFlow | "refund";
  amount: string;
  currency: string;
  date: string;
  status: "confirmed" | "pending";
  method: string;
  /** A saved card, in place of the text. */
  method_id: string;
  source: string;
  external_reference: string;
  payer: string;
  payee: string;
  /** What was typed for the parties, by whom the flow fills in there otherwise. */
  typedParties?: Record<string, string>;
}

/** Twelve digits or more, alone or in groups. */
const CARD_NUMBER = /\d(?:[ -]?\d){11,18}/;

/** Nor can an account's be told from a card's. */
export const hasCardNumber = (text: string): boolean => CARD_NUMBER.test(text);

/** A saved card, as a payment names it. */
export const cardText = (card: FlatRow): string =>
  `${travelText(card, "brand")} ···· ${travelText(card, "last_four")}`;

/** The record of a payment. Fails for one that can't be right, or that would carry a card's number. */
export function paymentValues(
  draft: PaymentDraft,
  references: FlatRow[] | undefined,
  tripId: string | null,
  refund?: FlatRow,
) {
  const card = clientPaymentMethods(references, draft.client_id).find(({ id }) => id === draft.method_id);
  const amount = toMinor(draft.amount, draft.currency);
  const [payer, payee] = [draft.payer.trim(), draft.payee.trim()];
  const isRefused =
    (draft.method_id !== "" && !card) ||
    amount <= 0 ||
    payer === payee ||
    (!card && hasCardNumber(draft.method));
  if (isRefused) throw new Error("invalid");
  const kind = refund ? "refund" : draft.kind;
  return {
    name: draft.name.trim(),
    client_id: draft.client_id,
    // A retainer belongs to the client, whichever trip it is recorded on.
    trip_id: kind === "retainer" ? null : tripId,
    kind,
    amount_minor: amount,
    currency: draft.currency,
    date: draft.date,
    payer,
    payee,
    status: draft.status,
    method: card ? cardText(card) : draft.method.trim(),
    method_id: card?.id ?? null,
    source: draft.source.trim(),
    external_reference: draft.external_reference.trim(),
    ...(refund && { original_id: refund.id }),
  };
}
