/*
 * Builds record models for tests, from single entities up to a whole travel practice. The helpers
 * make entities, reference fields and relations, and recordModel derives the list of queries from
 * them, so that a relation added to an entity brings its query along. travelModel sends seven
 * linked entities down the same path.
 */
import type { ZolEntity, ZolField, ZolModel, ZolQuery } from "@shared/records/zol-model";
import { DIGEST, RECORD_WORKSPACE } from "./records";

/**
 * Bare by default, with the key as label and a plain s for the plural: trip gives trips.
 */
export function entityOf(key: string, fields: Partial<ZolEntity> = {}): ZolEntity {
  return { key, label: key, plural: `${key}s`, fields: {}, columns: [], ...fields };
}

/** A field that points to a record of another entity. */
export const refField = (entity: string): ZolField => ({ type: "ref", label: entity, entity });

/**
 * Here field is the reference on the other entity that points back, such as client_id on trip for
 * a client's trips.
 */
export const hasMany = (as: string, entity: string, field: string) => ({
  kind: "has-many",
  as,
  entity,
  field,
});

/** A model of these entities, with a query for the records of each and for every relation. */
export function recordModel(entities: ZolEntity[], fields: Partial<ZolModel> = {}): ZolModel {
  // In the inner map, entity is the relation's target and key the entity that holds it. The
  // client's trips become client:related:trips, with entity trip and contextEntity client. An
  // entity without relations gives just its all query.
  const queries = entities.flatMap(({ key, relations = [] }): ZolQuery[] => [
    { id: `${key}:all`, label: key, entity: key, contextEntity: null },
    ...relations.map(({ as, entity }) => ({
      id: `${key}:related:${as}`,
      label: as,
      entity,
      contextEntity: key,
    })),
  ]);
  // The queries come from the argument, so entities overridden through fields leave them as they
  // were.
  return {
    protocol: "zol-desktop/1",
    ...RECORD_WORKSPACE,
    modelDigest: DIGEST,
    entities,
    queries,
    ...fields,
  };
}

const options = (...keys: string[]) => keys.map((key) => ({ key, label: key }));

/** The model of a travel practice, with clients, trips, people, bookings and days. */
export function travelModel(fields: Partial<ZolModel> = {}): ZolModel {
  const name = { type: "text", label: "Name" };
  // Travelers reach clients and trips through the linking entities client_person and participant.
  // Seven entities and seven relations make 14 queries.
  const entities = [
    entityOf("client", {
      fields: { name, notes: { type: "textarea", label: "Notes" } },
      columns: ["name"],
      editing: { fields: ["name", "notes"] },
      creation: { fields: ["name"], defaults: { notes: "" } },
      profile: { summaryField: "notes", metaFields: ["name"], detailFields: [] },
      relations: [hasMany("trips", "trip", "client_id"), hasMany("people", "client_person", "client_id")],
    }),
    entityOf("trip", {
      fields: {
        client_id: refField("client"),
        status: {
          type: "status",
          label: "Status",
          options: options("planning", "booked", "completed", "refunded"),
        },
      },
      relations: [
        hasMany("items", "trip_item", "trip_id"),
        hasMany("days", "trip_day", "trip_id"),
        hasMany("participants", "participant", "trip_id"),
      ],
    }),
    entityOf("traveler", {
      fields: { name },
      relations: [
        hasMany("clients", "client_person", "person_id"),
        hasMany("trips", "participant", "traveler_id"),
      ],
    }),
    entityOf("client_person", { fields: { client_id: refField("client"), person_id: refField("traveler") } }),
    entityOf("participant", {
      fields: {
        trip_id: refField("trip"),
        traveler_id: refField("traveler"),
        involvement: {
          type: "status",
          label: "Involvement",
          options: options("traveling", "local_support"),
        },
      },
    }),
    entityOf("trip_item", { fields: { trip_id: refField("trip") } }),
    entityOf("trip_day", { fields: { trip_id: refField("trip") } }),
  ];
  return recordModel(entities, fields);
}
