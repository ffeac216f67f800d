import type { TextKey, Translate } from "@shared/i18n/translate";
import type { RecordSubject } from "./record-subject";

const TAB_LABELS = {
  overview: "workspaceHub.overview",
  people: "workspacePeople.people",
  trips: "workspaceHub.trips",
  itinerary: "workspaceHub.itinerary",
  bookings: "workspaceHub.bookings",
  fees: "operational.fees",
  money: "operational.money",
  payments: "operational.payments",
  invoices: "operational.invoices",
  budget: "operational.budget",
  time: "operational.time",
  decisions: "operational.decisions",
  "travel-pack": "operational.travel-pack",
  billing: "travelOps.billingMethods",
  notes: "recordNotebook.title",
  files: "workspaceHub.files",
} satisfies Record<string, TextKey>;

export type RecordTab = keyof typeof TAB_LABELS;

const TRIP_LABELS: Partial<Record<RecordTab, TextKey>> = {
  fees: "tripPage.commercial",
  notes: "workspaceHub.notes",
  people: "tripPage.people",
};

const recordTabLabel = (tab: RecordTab, t: Translate): string => t(TAB_LABELS[tab]);

/** The same, in the words for this record. */
export function subjectTabLabel({ kind, model }: RecordSubject, tab: RecordTab, t: Translate): string {
  if (kind === "person" && tab === "overview") return t("workspacePeople.profile");
  if (kind !== "trip") return recordTabLabel(tab, t);
  if (tab === "itinerary" && model.travelPlanning === 3) return t("recordNavigation.plan");
  return t(TRIP_LABELS[tab] ?? TAB_LABELS[tab]);
}

type Condition = (subject: RecordSubject) => unknown;
type Offer = RecordTab | [tab: RecordTab, condition: Condition];

const hasOperations: Condition = ({ model }) => model.travelOperations === 1;

/** The first row whose condition holds gives the tabs. */
const ROWS: [condition: Condition, tabs: Offer[]][] = [
  [({ kind, isAdvisorCore }) => kind === "trip" && isAdvisorCore, ["overview", "notes", "files"]],
  [({ kind, isAdvisorCore }) => kind === "client" && isAdvisorCore, ["overview", "trips", "notes", "files"]],
  [
    ({ kind }) => kind === "trip",
    [
      "overview",
      ["people", ({ travel }) => travel?.tripPeople],
      ["itinerary", ({ travel, model }) => model.travelPlanning === 3 || travel?.tripDays],
      ["bookings", ({ travel }) => travel?.tripBookings],
      ["fees", hasTripLegs],
      ["money", hasOperations],
      ["payments", hasOperations],
      ["invoices", hasOperations],
      ["budget", hasOperations],
      ["time", hasOperations],
      ["decisions", hasOperations],
      ["travel-pack", hasOperations],
      "notes",
      "files",
    ],
  ],
  [({ trip, model }) => trip && model.workspaceCommands, ["overview", "notes", "files"]],
  [
    () => true,
    [
      "overview",
      ["trips", ({ kind, travel }) => kind === "client" && travel?.clientTrips],
      ["people", ({ kind, travel }) => kind === "client" && travel?.clientPeople],
      ["trips", ({ kind, travel }) => kind === "person" && travel?.personTrips],
      ["billing", (subject) => subject.kind === "client" && hasOperations(subject)],
      ["fees", ({ kind, related }) => kind === "client" && related.some(({ entity }) => entity === "fee")],
      "notes",
      ["files", ({ entity }) => entity.key !== "file"],
    ],
  ],
];

export function hasTripLegs({ model }: RecordSubject): boolean {
  return model.entities.some(({ key }) => key === "trip_leg");
}

export function recordTabs(subject: RecordSubject): RecordTab[] {
  const offers = ROWS.find(([condition]) => condition(subject))?.[1] ?? [];
  return offers.flatMap((offer) => {
    if (typeof offer === "string") return offer;
    const [tab, condition] = offer;
    return condition(subject) ? tab : [];
  });
}
