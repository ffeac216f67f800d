import type { ZolReference } from "@shared/content/workspace-references";
import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import type { ZolRecord } from "@shared/records/zol-record";

export type MoneyView = "money" | "payments" | "invoices" | "budget" | "billing" | "fees";

export interface TravelMoneyProps {
  workspaceId: string;
  model: ZolModel;
  /** A trip, a client or a supplier. */
  reference: ZolReference;
  view?: MoneyView;
  /** Of the trip's setup: puts its contract and fees into the "fees" view. */
  commercial?: { record: ZolRecord; data: TripOperationState; refresh(): void };
}

export function TravelMoney(_: TravelMoneyProps) {
  return null;
}
