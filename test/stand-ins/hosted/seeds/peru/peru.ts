/*
 * Fills a workspace with one sample trip. The plain records are stored first under fixed ids,
 * since the plan, the confirmation, the money and the work are added on top and the confirmation
 * and the money refer to the trip by its id.
 */
import { randomUUID } from "node:crypto";
import { modelOf } from "../../model/model";
import { saveDocument } from "../../records/documents";
import { storedFile } from "../../records/files";
import { findRow, referenceTo, revisionOf, storeRow } from "../../records/records";
import type { Workspace } from "../../service";
import { seedPeruMoney } from "./money";
import { seedPeruPlan } from "./plan";
import { peruRecords } from "./records";
import { seedPeruWork } from "./work";

/** Files the confirmation on the trip, with the museum that it is about. */
function fileConfirmation(workspace: Workspace): void {
  const name = "confirmation.pdf";
  // Built like a request, with the model digest and the trip's revision read just before. The trip
  // and the museum must already be stored.
  saveDocument(workspace, {
    requestId: randomUUID(),
    modelDigest: modelOf(workspace).modelDigest,
    reuseId: "file-confirmation",
    name,
    originalName: name,
    ...storedFile(workspace, "file-confirmation"),
    category: "confirmation",
    text: "Confirmation 4711",
    owner: referenceTo(workspace, "trip", "trip-peru"),
    ownerRevision: revisionOf(findRow(workspace, "trip", "trip-peru")!),
    links: [referenceTo(workspace, "trip_item", "item-museum")],
  });
}

/** A booked trip that has something on every tab. */
export function seedPeru(workspace: Workspace): void {
  for (const [entity, id, values] of peruRecords()) {
    // Stores the rows as they are, each starting at counter 1.
    storeRow(workspace, { entity, id, counter: 1, values, archived: false });
  }
  seedPeruPlan(workspace);
  fileConfirmation(workspace);
  seedPeruMoney(workspace);
  seedPeruWork(workspace);
}
