/*
 * Writes three kinds of trip records from values that a strict schema has accepted: travel
 * decisions, traveler packs and the archived mark of a trip. Each function makes its own checks
 * before its first write. A pack depends on packSourceOf, whose digest ties the advisor's
 * selection to the trip as it was when the selection was made.
 */
import { z } from "zod";
import { addRow, changeRow, findRow } from "../records/records";
import { insist, insistCurrent, insistFound } from "../refusal";
import type { Workspace } from "../service";
import { accept, id, type Values } from "./shapes";
import { packSourceOf } from "./travel-pack";

const text = z.string();

const decision = z.strictObject({
  question: text.trim().min(1),
  status: z.enum(["open", "decided"]),
  choice: text,
  decision_maker: text,
  alternatives: text,
  rationale: text,
  source: text,
  id: id.optional(),
  supersedes_id: id.optional(),
});

/** A new question, the answer to an open one, or a choice that takes the place of an earlier. */
export function saveDecision(workspace: Workspace, tripId: string | null, values: Values): void {
  const { id: decisionId, supersedes_id: earlierId, ...record } = accept(decision, values);
  // With an id an open question is answered in place; without one a row is added.
  if (decisionId) {
    const existing = insistFound(findRow(workspace, "travel_decision", decisionId));
    // A decided question is not rewritten: another choice comes as a new row that names it in
    // supersedes_id.
    insist(existing.values.status === "open", "already_decided");
    changeRow(workspace, existing, record);
    return;
  }
  const earlier = earlierId ? insistFound(findRow(workspace, "travel_decision", earlierId)) : undefined;
  if (earlier) changeRow(workspace, earlier, { status: "superseded" });
  addRow(workspace, "travel_decision", { ...record, trip_id: tripId, supersedes_id: earlierId ?? null });
}

const pack = z.strictObject({
  name: text.trim().min(1),
  source_digest: text,
  selection: z.strictObject({
    item_ids: z.array(id).min(1),
    contact_ids: z.array(id),
    documents: z.array(
      z.strictObject({
        id,
        kind: z.enum(["ticket", "voucher", "practical_information"]),
        reviewed_for_traveler: z.literal(true),
      }),
    ),
    practical_information: text,
  }),
});

/** Keeps what the advisor put together, as it is now. */
export function saveTravelPack(workspace: Workspace, tripId: string | null, values: Values): void {
  const { name, source_digest: sourceDigest, selection } = accept(pack, values);
  const source = packSourceOf(workspace, insistFound(findRow(workspace, "trip", tripId)));
  // The source is built afresh, so if a contact's phone has changed since the advisor read it, the
  // digests differ and the pack is refused.
  insistCurrent(sourceDigest === source.digest);
  insist(source.approved_version !== null, "not_approved");
  const documentIds = selection.documents.map((document) => document.id);
  // Names and details come from the source and the request only picks ids, so the source's order
  // holds and an id sent twice gives one entry.
  const content = {
    format: "traveler-preview/1",
    trip: source.trip,
    items: source.items.filter((item) => selection.item_ids.includes(item.id)),
    contacts: source.contacts.filter((contact) => selection.contact_ids.includes(contact.id)),
    documents: source.documents.filter((document) => documentIds.includes(document.id)),
    practical_information: selection.practical_information,
  };
  // The content is stored as text, a copy that later changes to the trip do not reach.
  addRow(workspace, "travel_pack", {
    name,
    trip_id: tripId,
    reviewed_at: new Date().toISOString(),
    source_digest: sourceDigest,
    content: JSON.stringify(content),
  });
}

const archiving = z.strictObject({ trip_id: id, reason: text.trim().min(1) });

/** Only marks the trip: what it owes stays owed. */
export function archiveTrip(workspace: Workspace, values: Values, isArchived: boolean): void {
  const trip = insistFound(findRow(workspace, "trip", accept(archiving, values).trip_id));
  // Archiving an archived trip, or restoring one that is not, is refused.
  insist(trip.archived !== isArchived, "no_change");
  changeRow(workspace, trip, {}, isArchived);
}
