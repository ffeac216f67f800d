/*
 * Gathers what a trip could offer its travelers from the plan, the participants and the filed
 * documents, and adds a digest of all of it. saveTravelPack builds the same source again and
 * compares digests, so a change to any of these parts after reading shows up.
 */
import { sha256 } from "@main/util/digest";
import type { TravelPackSource } from "@shared/records/travel-operations";
import { canonicalChange } from "@shared/util/canonical";
import { documentsFiledOn } from "../records/documents";
import { findRow, membersOf, type Row, titleOf } from "../records/records";
import type { Workspace } from "../service";
import { observedItems, plannedItems, readPlan } from "../trips/plan";

/**
 * Zero and the empty string become null too, not just missing values.
 */
const textOrNull = (value: unknown) => (value ? String(value) : null);

/** What a traveler could be given of the trip. */
export function packSourceOf(workspace: Workspace, trip: Row): TravelPackSource {
  const plan = readPlan(workspace, trip.id);
  // Observed statuses by item id; an item without one, or with any status besides confirmed, ends
  // up unconfirmed.
  const observed = new Map(observedItems(workspace, plan, trip.id).map((item) => [item.id, item.status]));
  // A participant whose traveler is not found is left out.
  const people = membersOf(workspace, "participant", "trip_id", trip.id).flatMap(({ values }) => {
    const person = findRow(workspace, "traveler", values.traveler_id);
    return person ? [person] : [];
  });
  const source = {
    trip: {
      id: trip.id,
      name: titleOf(workspace, trip),
      start: textOrNull(trip.values.start_date),
      end: textOrNull(trip.values.end_date),
    },
    approved_version: plan.current || null,
    items: plannedItems(workspace, plan, trip.id).map(({ id, title, date, time, planning }) => ({
      id,
      name: title,
      description: planning?.description ?? "",
      status: observed.get(id) === "confirmed" ? ("confirmed" as const) : ("unconfirmed" as const),
      date,
      time,
    })),
    contacts: people.map((person) => ({
      id: person.id,
      name: titleOf(workspace, person),
      email: textOrNull(person.values.email),
      phone: textOrNull(person.values.phone),
    })),
    documents: documentsFiledOn(workspace, trip).map((file) => ({
      id: file.id,
      name: titleOf(workspace, file),
    })),
  };
  // The digest is taken before it joins the object, so it covers the rest and not itself.
  return { ...source, digest: sha256(canonicalChange(source)) };
}
