/*
 * Finds the trip of a booking by following the relation that the model declares between the two
 * entities. Each step that doesn't hold gives undefined: the kind of workspace, the record's own
 * entity and model, the relation, and the record it points to.
 */
import { belongsToModel, relationOf, workspaceExperience } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";

/** The trip that a booking belongs to. Only a declared and resolved relation leads there. */
export function bookingTrip(
  model: ZolModel,
  record: Pick<ZolRecord, "reference" | "references">,
): ZolRecord["references"][string] | undefined {
  const experience = workspaceExperience(model);
  if (experience.kind !== "travel" || !experience.bookings || !experience.tripBookings) return undefined;
  const { trip, bookings } = experience;
  if (record.reference.entity !== bookings.key || !belongsToModel(model, record.reference)) return undefined;
  const field = relationOf(model, trip.key, bookings.key, "items")?.field;
  // Looks at own members only, so a field named like an inherited one, such as "constructor",
  // finds nothing.
  const parent = field && Object.hasOwn(record.references, field) ? record.references[field] : undefined;
  // The target is checked too, as a reference may lead to another entity or model.
  const isTrip = parent?.reference.entity === trip.key && belongsToModel(model, parent.reference);
  return isTrip ? parent : undefined;
}
