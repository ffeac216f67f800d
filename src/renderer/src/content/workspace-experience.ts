/*
 * Derives from a record model which special views a workspace gets and which collections its
 * navigation lists. The functions are pure and rest on `collectionEntity`, which accepts an entity
 * only if a matching query can list it. The travel check adds the presentation and the link
 * between clients and trips, and the navigation falls back on that check when the model brings
 * neither a presentation nor a blueprint.
 */
import type { ZolEntity, ZolModel, ZolPresentation } from "@shared/records/zol-model";

export type WorkspaceExperience =
  { kind: "generic" } | { kind: "travel"; client: ZolEntity; trip: ZolEntity };

/**
 * A presentation wins as a whole; the blueprint serves only where there is none.
 */
function presentationOf({ presentation, blueprint }: ZolModel): ZolPresentation | undefined {
  return (
    presentation ?? (blueprint && { status: blueprint.status, experience: blueprint.effective?.experience })
  );
}

/** The entity, if the model can also list all its records. */
export function collectionEntity({ entities, queries }: ZolModel, key: string): ZolEntity | undefined {
  // For the key `trip` this needs a query `trip:all` on `trip` without a context entity, since one
  // with a context lists only what belongs to another record.
  const listable = queries.some(
    (query) => query.id === `${key}:all` && query.entity === key && !query.contextEntity,
  );
  return listable ? entities.find((entity) => entity.key === key) : undefined;
}

function hasMany({ queries }: ZolModel, from: ZolEntity, to: ZolEntity, name: string): boolean {
  const relation = from.relations?.find(
    ({ kind, entity, as }) => kind === "has-many" && entity === to.key && as === name,
  );
  // The relation must hold from both ends: the field it names on the other entity has to be a
  // `ref` back to this one. For `client` and `trips`, the query below must then be called
  // `client:related:trips`.
  const field = relation && to.fields[relation.field];
  if (field?.type !== "ref" || field.entity !== from.key) return false;
  return queries.some(
    ({ id, entity, contextEntity }) =>
      id === `${from.key}:related:${name}` && entity === to.key && contextEntity === from.key,
  );
}

/** A travel practice needs the presentation to say so, and clients that have trips. */
export function workspaceExperience(model: ZolModel): WorkspaceExperience {
  const presentation = presentationOf(model);
  // A model with neither presentation nor blueprint passes here, so its entities and queries alone
  // decide.
  const mayBeTravel =
    !presentation || (presentation.status === "ready" && presentation.experience?.kind === "travel");
  const client = collectionEntity(model, "client");
  const trip = collectionEntity(model, "trip");
  return mayBeTravel && client && trip && hasMany(model, client, trip, "trips")
    ? { kind: "travel", client, trip }
    : { kind: "generic" };
}

export function isFamilyWorkspace({ workspaceKind, queries }: ZolModel): boolean {
  return workspaceKind === "shared_workspace" && queries.some(({ id }) => id === "household:all");
}

export function familyTravelExperience(model: ZolModel): { trip: ZolEntity } | null {
  // Either status is enough to rule it out, even where the presentation itself is ready.
  const incompatible = [model.presentation?.status, model.blueprint?.status].includes("incompatible");
  const trip = collectionEntity(model, "personal_trip");
  return trip && isFamilyWorkspace(model) && !incompatible ? { trip } : null;
}

/** The entities shown as collections, in the one order that sidebar and search share. */
export function collectionNavigationKeys(model: ZolModel): string[] {
  const { presentation, blueprint } = model;
  if (presentation || blueprint) {
    // Unlike in `presentationOf`, a presentation without an experience still falls back on the
    // blueprint's.
    const experience = presentation?.experience ?? blueprint?.effective?.experience;
    // A missing navigation makes an empty set and so an empty list. Repeated keys keep their first
    // place, and keys that cannot be listed drop out.
    return [...new Set(experience?.navigation)].filter((key) => collectionEntity(model, key));
  }
  const experience = workspaceExperience(model);
  return experience.kind === "travel" ? [experience.client.key, experience.trip.key] : [];
}
