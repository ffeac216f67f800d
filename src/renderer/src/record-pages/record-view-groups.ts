import type { RecordSubject } from "./record-subject";
import type { RecordTab } from "./record-tabs";

type GroupId = RecordTab | "plan" | "finance" | "documents";

export interface RecordViewGroup {
  id: GroupId;
  tabs: RecordTab[];
}

const GROUPS: Partial<Record<RecordSubject["kind"], RecordViewGroup[]>> = {
  trip: [
    { id: "overview", tabs: ["overview"] },
    { id: "plan", tabs: ["itinerary", "bookings", "decisions"] },
    { id: "people", tabs: ["people"] },
    { id: "finance", tabs: ["money", "fees", "payments", "invoices", "budget", "time"] },
    { id: "documents", tabs: ["notes", "files", "travel-pack"] },
  ],
  client: [
    { id: "overview", tabs: ["overview"] },
    { id: "trips", tabs: ["trips"] },
    { id: "people", tabs: ["people"] },
    { id: "finance", tabs: ["billing", "fees"] },
    { id: "documents", tabs: ["notes", "files"] },
  ],
};

/** Gathers the tabs of trips and clients; any other tab is a group of its own. */
export function recordViewGroups(tabs: readonly RecordTab[], kind: RecordSubject["kind"]): RecordViewGroup[] {
  const table = GROUPS[kind] ?? [];
  const grouped = table
    .map((group) => ({ ...group, tabs: group.tabs.filter((tab) => tabs.includes(tab)) }))
    .filter((group) => group.tabs.length > 0);
  const rest = tabs.filter((tab) => !table.some((group) => group.tabs.includes(tab)));
  return [...grouped, ...rest.map((tab) => ({ id: tab, tabs: [tab] }))];
}
