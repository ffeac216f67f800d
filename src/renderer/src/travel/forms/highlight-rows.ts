import type { TravelOperations } from "@shared/records/travel-operations";

const MAX_DUE = 6;
const MAX_OPEN = 4;
/** After every date. */
const NO_DATE = "9999";

/** The first of them, and how many more there are. */
const firstOf = <Row>(rows: Row[], count = MAX_OPEN) => ({
  rows: rows.slice(0, count),
  more: Math.max(0, rows.length - count),
});

/** What an agency should look at first: money that is due, open decisions and hours that nobody billed. */
export function highlightRows({ records, money }: TravelOperations) {
  const due = money.obligations
    .filter(({ remaining_minor }) => remaining_minor > 0)
    .map((charge) => ({ charge, date: charge.next_due || NO_DATE }))
    .sort((one, other) => Number(one.date > other.date) - Number(one.date < other.date))
    .map(({ charge }) => charge);
  const decisions = records.travel_decision?.filter(({ status }) => status === "open") ?? [];
  const unbilled =
    records.time_entry?.filter(
      ({ status, classification }) => status === "logged" && classification === "hourly_billable",
    ) ?? [];
  return {
    due: firstOf(due, MAX_DUE),
    decisions: firstOf(decisions),
    unbilled: firstOf(unbilled),
  };
}
