import type { FlatRow } from "@shared/records/travel-operations";
import { travelNumber, travelText } from "@shared/travel/travel-values";

export type PaymentState = "reversed" | "pending" | "confirmed";

export function paymentState({ id, status }: FlatRow, reversedIds: ReadonlySet<string>): PaymentState {
  if (reversedIds.has(id)) return "reversed";
  return status === "pending" ? "pending" : "confirmed";
}

export type PaymentAction = "confirm" | "allocate" | "refund" | "reverse";

/** What may still be done with a payment. The entry that cancels another one is only there to be read. */
export function paymentActions({ kind }: FlatRow, state: PaymentState): PaymentAction[] {
  if (state === "pending") return ["confirm"];
  if (state === "reversed" || kind === "reversal") return [];
  return kind === "refund" ? ["allocate", "reverse"] : ["allocate", "refund", "reverse"];
}

/** The amount of a payment, below zero where it takes back what came in. What cancels a refund doesn't. */
export function signedAmount(payment: FlatRow, payments: ReadonlyMap<string, FlatRow>): number | null {
  const amount = travelNumber(payment, "amount_minor");
  const takesBack =
    payment.kind === "refund" ||
    (payment.kind === "reversal" && payments.get(travelText(payment, "original_id"))?.kind !== "refund");
  return amount && takesBack ? -Math.abs(amount) : amount;
}

/** How much of a payment hasn't been refunded yet. */
export const refundable = (payment: FlatRow, payments: FlatRow[], reversedIds: readonly string[]): number =>
  payments
    .filter(
      ({ id, kind, original_id }) =>
        kind === "refund" && original_id === payment.id && !reversedIds.includes(id),
    )
    .reduce(
      (left, refund) => left - (travelNumber(refund, "amount_minor") ?? 0),
      travelNumber(payment, "amount_minor") ?? 0,
    );
