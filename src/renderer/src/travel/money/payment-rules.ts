import type { FlatRow } from "@shared/records/travel-operations";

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
