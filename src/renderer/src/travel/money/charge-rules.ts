import type { FlatRow, MoneyObligation, TravelOperations } from "@shared/records/travel-operations";
import { travelText } from "@shared/travel/travel-values";
import type { ChargeSource } from "./charge-forms";

/** The fields in which a charge names what it is for, the first filled one telling. */
const SOURCES: [key: string, entity: ChargeSource][] = [
  ["booking_id", "trip_item"],
  ["fee_id", "fee"],
  ["commission_id", "commission"],
];

/** The record that a charge is for. */
export function chargeSource(charge: MoneyObligation): { entity: ChargeSource; id: string } | undefined {
  return SOURCES.map(([key, entity]) => ({ entity, id: travelText(charge, key) })).find(({ id }) => id);
}

/** The bookings, fees and commissions that no charge was made for yet. */
export function untrackedSources(
  records: TravelOperations["records"],
): { entity: ChargeSource; source: FlatRow }[] {
  return SOURCES.flatMap(([key, entity]) => {
    const tracked = new Set(records.money_obligation?.map((charge) => charge[key]));
    return (records[entity] ?? []).filter(({ id }) => !tracked.has(id)).map((source) => ({ entity, source }));
  });
}
