import type { TextKey, Translate } from "@shared/i18n/translate";
import type { FlatRow, TravelOperations } from "@shared/records/travel-operations";
import type { ZolModel } from "@shared/records/zol-model";
import type { PaymentDraft, PaymentFlow } from "@shared/travel/travel-payment-draft";
import { travelNumber, travelText } from "@shared/travel/travel-values";
import type { FormSubjectProps } from "../../forms/form-subject";
import { amountText } from "../ledger-names";
import { refundable } from "../payment-rules";

/** Who pays whom, unless the user says otherwise. */
const FLOWS: Record<PaymentFlow, { label: TextKey; payer?: "client"; payee?: "agency" }> = {
  client_receipt: { label: "travelOps.clientReceipt", payer: "client", payee: "agency" },
  fee_receipt: { label: "travelOps.feeReceipt", payer: "client", payee: "agency" },
  direct_payment: { label: "travelOps.directPayment", payer: "client" },
  supplier_disbursement: { label: "travelOps.supplierPayment" },
  retainer: { label: "travelOps.retainer", payer: "client", payee: "agency" },
  commission_receipt: { label: "travelOps.commissionReceipt", payee: "agency" },
};

export const flowLabel = (flow: PaymentFlow): TextKey => FLOWS[flow].label;

/** What choosing a flow fills in. */
export function chosenFlow(kind: PaymentFlow, clientName: string, agency = ""): Partial<PaymentDraft> {
  const { payer, payee } = FLOWS[kind];
  return { kind, payer: payer ? clientName : "", payee: payee ? agency : "" };
}

/**
 * Another flow. A typed party stays where both fill in the same one, also by way of others: the arrow keys go through the
 * flows one by one.
 */
export function withFlow(
  draft: PaymentDraft & { kind: PaymentFlow },
  flow: PaymentFlow,
  clientName: string,
  agency?: string,
): Partial<PaymentDraft> {
  const before = chosenFlow(draft.kind, clientName, agency);
  const next = chosenFlow(flow, clientName, agency);
  const typed = { ...draft.typedParties };
  for (const side of ["payer", "payee"] as const) {
    const partyIn = (kind: PaymentFlow) => `${side}: ${FLOWS[kind][side]}`;
    typed[partyIn(draft.kind)] = draft[side] === before[side] ? "" : draft[side];
    next[side] = typed[partyIn(flow)] || next[side];
  }
  return { ...next, typedParties: typed };
}

export const clientNameOf = (clients: FlatRow[] | undefined, clientId: string): string => {
  const client = clients?.find(({ id }) => id === clientId);
  return client ? travelText(client, "name") : "";
};

/** Another client, whose name takes the place of the former one's, but not of a typed one. */
export function withClient(
  { kind, client_id: before, payer }: PaymentDraft,
  client_id: string,
  clients: FlatRow[] | undefined,
): Partial<PaymentDraft> {
  const isFilledIn = kind !== "refund" && FLOWS[kind].payer && payer === clientNameOf(clients, before);
  return { client_id, method_id: "", ...(isFilledIn && { payer: clientNameOf(clients, client_id) }) };
}

interface PaymentSubject {
  clientId: string;
  refund?: FlatRow;
  fee?: FlatRow;
}

/** The form as it opens. A refund goes back the way the payment came. */
export function openingPayment(
  { clientId, refund, fee }: PaymentSubject,
  { label = "", currency = "" }: ZolModel,
  clients: FlatRow[] | undefined,
  today: string,
): PaymentDraft {
  const paid = refund ?? fee;
  const textOf = (row: FlatRow | undefined, key: string) => (row ? travelText(row, key) : "");
  const payingId = textOf(paid, "client_id") || clientId;
  return {
    client_id: payingId,
    name: textOf(fee, "description") || textOf(fee, "name"),
    kind: refund ? "refund" : fee ? "fee_receipt" : "client_receipt",
    amount: "",
    currency: textOf(paid, "currency") || currency || "USD",
    date: today,
    status: "confirmed",
    method: "",
    method_id: "",
    source: "",
    external_reference: "",
    payer: refund ? travelText(refund, "payee") : clientNameOf(clients, payingId),
    payee: refund ? travelText(refund, "payer") : label,
  };
}

const REQUIRED = [
  "client_id",
  "name",
  "amount",
  "currency",
  "date",
  "payer",
  "payee",
  "source",
  "external_reference",
] as const;

/** Whether something is missing that only the user can add. */
export const isPaymentIncomplete = (draft: PaymentDraft, hasCard: boolean): boolean =>
  REQUIRED.some((key) => !draft[key].trim()) || !(hasCard || draft.method.trim());

/** Which payment is refunded, and how much of it is left for that. */
export function refundSubject(
  t: Translate,
  refunded: FlatRow,
  { records, money }: Pick<TravelOperations, "records" | "money">,
): FormSubjectProps {
  const currency = travelText(refunded, "currency");
  const left = refundable(refunded, records.money_transaction ?? [], money.reversed_ids);
  const line = [
    amountText({ t }, travelNumber(refunded, "amount_minor"), currency),
    travelText(refunded, "date"),
    travelText(refunded, "external_reference"),
    t("travelOps.leftToRefund", { amount: amountText({ t }, left, currency) }),
  ];
  return { name: travelText(refunded, "name"), line: line.filter(Boolean).join(" · ") };
}
