import type { MoneyView } from "@renderer/travel/money/travel-money";
import type { RecordSubject } from "./record-subject";
import type { RecordTab } from "./record-tabs";

type RecordPanel =
  | "files"
  | "client-trips"
  | "client-fees"
  | "money"
  | "time"
  | "decisions"
  | "travel-pack"
  | "trip-fees"
  | "client-people"
  | "trip-people"
  | "person-trips"
  | "notes"
  | "plan"
  | "trip-operations"
  | "itinerary"
  | "bookings"
  | "person-overview"
  | "overview";

type Row = [tab: RecordTab, condition: Condition, panel: RecordPanel];
type Condition = (subject: RecordSubject) => unknown;

const always: Condition = () => true;
const isClient: Condition = ({ kind }) => kind === "client";
const isTrip: Condition = ({ kind }) => kind === "trip";
const hasOperations: Condition = ({ model }) => model.travelOperations === 1;

/** The tabs that are views of a record's money. */
export const MONEY_TABS = [
  "money",
  "payments",
  "invoices",
  "budget",
  "billing",
] as const satisfies MoneyView[];

/** The first row of the tab whose condition holds decides. */
const ROWS: Row[] = [
  ["files", always, "files"],
  ["trips", isClient, "client-trips"],
  ["fees", isClient, "client-fees"],
  ...MONEY_TABS.map((tab): Row => [tab, hasOperations, "money"]),
  ["time", always, "time"],
  ["decisions", always, "decisions"],
  ["travel-pack", always, "travel-pack"],
  ["fees", isTrip, "trip-fees"],
  ["people", (subject) => isClient(subject) && subject.travel?.clientPeople, "client-people"],
  ["people", ({ travel }) => travel?.tripPeople, "trip-people"],
  ["trips", ({ travel }) => travel?.personTrips, "person-trips"],
  ["notes", always, "notes"],
  ["itinerary", (subject) => isTrip(subject) && subject.model.travelPlanning === 3, "plan"],
  ["itinerary", ({ travel, model }) => travel?.tripDays && model.workspaceCommands, "trip-operations"],
  ["itinerary", ({ travel }) => travel?.tripDays, "itinerary"],
  ["bookings", ({ travel, model }) => travel?.tripBookings && model.workspaceCommands, "trip-operations"],
  ["bookings", ({ travel }) => travel?.tripBookings, "bookings"],
];

export function recordPanel(subject: RecordSubject, selected: RecordTab): RecordPanel {
  const row = ROWS.find(([tab, condition]) => tab === selected && condition(subject));
  return row?.[2] ?? (subject.personLayout ? "person-overview" : "overview");
}
