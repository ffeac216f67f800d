/*
 * Answers questions about the household's trips and people by joining two stores. The row of a
 * trip gives its title, status, destination and dates; its plan in the state gives the draft and
 * the accepted versions. A read finds the row first and then the plan by the row's id. Where no
 * plan is stored, one is made from the row for the reply and is not saved.
 */
import type { FamilyTripDocument } from "@shared/records/family-travel";
import type {
  FamilyTravelPeople,
  FamilyTripDetail,
  FamilyTripList,
} from "@shared/records/family-trip-replies";
import { findRow, type Row, referenceTo, rowsOf, type Values } from "../records/records";
import { insistFound } from "../refusal";
import type { Workspace } from "../service";

/** The plans of a trip; what lists show of it stands in its record. */
interface FamilyPlan {
  draft: FamilyTripDocument | null;
  versions: { version: number; document: FamilyTripDocument }[];
}

const ENTITY = "personal_trip";

/**
 * The fallback has a draft and no versions, so a trip without a stored plan shows hasDraft true
 * and acceptedVersion null.
 */
export const readFamilyPlan = ({ state }: Workspace, { id, values }: Row): FamilyPlan =>
  state.get<FamilyPlan>("family-plan", id) ?? { draft: documentOf(values), versions: [] };

/**
 * An empty text becomes null as well, so a missing destination or date has a single form in the
 * document.
 */
const textOrNull = (value: unknown) => (value ? String(value) : null);

/** A trip without a plan yet starts from what its record says. */
const documentOf = ({ name, status, destination, start_date, end_date }: Values): FamilyTripDocument => ({
  title: String(name),
  status: status as FamilyTripDocument["status"],
  destination: textOrNull(destination),
  startDate: textOrNull(start_date),
  endDate: textOrNull(end_date),
  travelers: [],
  days: [],
});

/**
 * The way back from documentOf for the five fields that a row holds. Travelers and days have no
 * place there and live in the plan alone.
 */
export const tripValues = (document: FamilyTripDocument): Values => ({
  name: document.title,
  status: document.status,
  destination: document.destination,
  start_date: document.startDate,
  end_date: document.endDate,
});

function summaryOf(workspace: Workspace, row: Row) {
  const { draft, versions } = readFamilyPlan(workspace, row);
  // These come from the row even when the draft says otherwise, so a change in the draft shows
  // here once the row has it too.
  const { title, status, destination, startDate, endDate } = documentOf(row.values);
  return {
    reference: referenceTo(workspace, ENTITY, row.id) as FamilyTripList["rows"][number]["reference"],
    title,
    status,
    destination,
    startDate,
    endDate,
    hasDraft: draft !== null,
    acceptedVersion: versions.at(-1)?.version ?? null,
  };
}

const nameOf = ({ authorityId, recordsId }: Workspace) => ({ authorityId, workspaceId: recordsId });

export function listFamilyTrips(workspace: Workspace): FamilyTripList {
  const rows = rowsOf(workspace, ENTITY).filter(({ archived }) => !archived);
  return {
    format: "family-travel-list/1",
    ...nameOf(workspace),
    rows: rows.map((row) => summaryOf(workspace, row)),
  };
}

const tripRow = (workspace: Workspace, id: unknown) => insistFound(findRow(workspace, ENTITY, id));

export function readFamilyTrip(workspace: Workspace, id: unknown): FamilyTripDetail {
  const row = tripRow(workspace, id);
  // The last version is read as the active plan, so versions have to be kept with the newest at
  // the end.
  const { draft, versions } = readFamilyPlan(workspace, row);
  return {
    format: "family-travel-trip/1",
    ...nameOf(workspace),
    componentVersion: "1.0.0",
    trip: { ...summaryOf(workspace, row), revision: row.counter, archived: row.archived, source: null },
    draft,
    activePlan: versions.at(-1)?.document ?? null,
    versions,
    coverage: { bookings: "unknown", packing: "unknown", requirements: "unknown" },
  };
}

export const readFamilyVersions = (workspace: Workspace, id: unknown) => ({
  format: "family-travel-versions/1",
  ...nameOf(workspace),
  tripId: id,
  rows: readFamilyPlan(workspace, tripRow(workspace, id)).versions,
});

/**
 * Archived people stay in the rows with their flag, unlike archived trips in listFamilyTrips.
 */
export const listFamilyPeople = (workspace: Workspace): FamilyTravelPeople => ({
  format: "family-travel-people/1",
  ...nameOf(workspace),
  rows: rowsOf(workspace, "person").map(({ id, values, archived }) => ({
    id,
    displayName: String(values.name),
    archived,
  })),
});
