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

type Condition = (subject: RecordSubject) => unknown;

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

type Panels = RecordPanel | [condition: Condition, panel: RecordPanel][];

/** Of several panels the tab shows the first whose condition holds. */
const PANELS: Record<Exclude<RecordTab, "overview">, Panels> = {
  files: "files",
  notes: "notes",
  time: "time",
  decisions: "decisions",
  "travel-pack": "travel-pack",
  money: [[hasOperations, "money"]],
  payments: [[hasOperations, "money"]],
  invoices: [[hasOperations, "money"]],
  budget: [[hasOperations, "money"]],
  billing: [[hasOperations, "money"]],
  fees: [
    [isClient, "client-fees"],
    [isTrip, "trip-fees"],
  ],
  trips: [
    [isClient, "client-trips"],
    [({ travel }) => travel?.personTrips, "person-trips"],
  ],
  people: [
    [(subject) => isClient(subject) && subject.travel?.clientPeople, "client-people"],
    [({ travel }) => travel?.tripPeople, "trip-people"],
  ],
  itinerary: [
    [(subject) => isTrip(subject) && subject.model.travelPlanning === 3, "plan"],
    [({ travel, model }) => travel?.tripDays && model.workspaceCommands, "trip-operations"],
    [({ travel }) => travel?.tripDays, "itinerary"],
  ],
  bookings: [
    [({ travel, model }) => travel?.tripBookings && model.workspaceCommands, "trip-operations"],
    [({ travel }) => travel?.tripBookings, "bookings"],
  ],
};

export function recordPanel(subject: RecordSubject, selected: RecordTab): RecordPanel {
  const panels = selected === "overview" ? [] : PANELS[selected];
  if (typeof panels === "string") return panels;
  const row = panels.find(([condition]) => condition(subject));
  return row?.[1] ?? (subject.personLayout ? "person-overview" : "overview");
}
