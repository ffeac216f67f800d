import type { FlatRow } from "@shared/records/travel-operations";
import type { ContractEvent, FeeHistoryEvent, TripSetupState } from "@shared/records/trip-operation-state";
import { travelText } from "./travel-values";

export type ContractStatus = "signed" | "sent" | "unknown";
export type TripFee = TripSetupState["fees"][number];

/** How far the trip's contract has come. Notes don't change that. */
export function contractStatus(events: ContractEvent[] = []): ContractStatus {
  return (
    (["signed", "sent"] as const).find((status) => events.some(({ kind }) => kind === status)) ?? "unknown"
  );
}

/** The last step that led to where the contract stands. */
export const latestContractEvent = (events: ContractEvent[] = []): ContractEvent | undefined =>
  events.findLast(({ kind }) => kind === contractStatus(events));

/** Such a fee is settled elsewhere, so it can only be looked at. */
export const isFeeLocked = ({ values }: TripFee): boolean =>
  values.ledger_managed === true ||
  Boolean(values.invoice_id) ||
  values.status === "paid" ||
  values.status === "invoiced";

/** Whose fee it is: the trip may have had another client since. */
export const feeClient = ({ values, references }: TripFee): FlatRow => ({
  id: travelText(values, "client_id"),
  name: travelText(Object(references.client_id), "title"),
});

/** What happened to the contract and to the fees, the latest first. */
export const commercialHistory = (
  events: ContractEvent[] = [],
  fees: FeeHistoryEvent[] = [],
): (ContractEvent | FeeHistoryEvent)[] =>
  [...events, ...fees].sort((one, other) => (one.at < other.at ? 1 : one.at > other.at ? -1 : 0));
