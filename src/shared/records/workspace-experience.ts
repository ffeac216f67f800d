// The page decides by these what it shows first, so nothing here brings the schemas along.

import { readablePageTitle } from "@shared/content/readable-title";
import type { ZolReference } from "@shared/content/workspace-references";
import { dateFormat } from "@shared/util/date-format";
import type { PageTemplate } from "./workspace-blueprint";
import type { ZolEntity, ZolModel, ZolPresentation, ZolQuery } from "./zol-model";
import type { ZolRecord } from "./zol-record";

/** People who travel, and the queries that lead to them and back. */
interface PeopleExperience {
  person: ZolEntity;
  clientPeople: ZolQuery;
  personClients: ZolQuery;
  personTrips: ZolQuery;
  tripPeople: ZolQuery;
}

export interface TravelExperience extends Partial<PeopleExperience> {
  kind: "travel";
  client: ZolEntity;
  trip: ZolEntity;
  clientTrips: ZolQuery;
  /** The field of a trip that names its client. */
  clientField: string;
  bookings?: ZolEntity;
  tripBookings?: ZolQuery;
  days?: ZolEntity;
  tripDays?: ZolQuery;
}

type WorkspaceExperience = { kind: "generic" } | TravelExperience;

function presentationOf({ presentation, blueprint }: ZolModel): ZolPresentation | undefined {
  if (presentation || !blueprint) return presentation;
  return blueprint.status === "ready"
    ? { status: "ready", experience: blueprint.effective.experience }
    : { status: blueprint.status };
}

const entityOf = ({ entities }: ZolModel, key: string) => entities.find((entity) => entity.key === key);

/** The entity, if the model can also list all its records. */
export function collectionEntity(model: ZolModel, key: string): ZolEntity | undefined {
  const isListable = model.queries.some(
    (query) => query.id === `${key}:all` && query.entity === key && !query.contextEntity,
  );
  return isListable ? entityOf(model, key) : undefined;
}

/** The field and the query of a relation that the model declares completely. */
export function relationOf(model: ZolModel, from: string, to: string, name: string, wantedField?: string) {
  const { relations } = entityOf(model, from) ?? {};
  const relation = Array.isArray(relations)
    ? relations.find((each) => each?.kind === "has-many" && each.entity === to && each.as === name)
    : undefined;
  if (!relation || (wantedField && relation.field !== wantedField)) return undefined;
  const target = entityOf(model, to);
  const field =
    target && Object.hasOwn(target.fields, relation.field) ? target.fields[relation.field] : undefined;
  if (field?.type !== "ref" || field.entity !== from) return undefined;
  const query = model.queries.find(
    ({ id, entity, contextEntity }) =>
      id === `${from}:related:${name}` && entity === to && contextEntity === from,
  );
  return query && { field: relation.field, query };
}

function peopleExperience(model: ZolModel): PeopleExperience | undefined {
  const person = collectionEntity(model, "traveler");
  const clientPeople = relationOf(model, "client", "client_person", "people", "client_id")?.query;
  const personClients = relationOf(model, "traveler", "client_person", "clients", "person_id")?.query;
  const personTrips = relationOf(model, "traveler", "participant", "trips", "traveler_id")?.query;
  const tripPeople = relationOf(model, "trip", "participant", "participants", "trip_id")?.query;
  const involvement = entityOf(model, "participant")?.fields.involvement;
  const knowsTravelers = involvement?.options?.some(({ key }) => key === "traveling");
  return person && clientPeople && personClients && personTrips && tripPeople && knowsTravelers
    ? { person, clientPeople, personClients, personTrips, tripPeople }
    : undefined;
}

/** A travel practice has clients with trips, and no presentation that says otherwise. */
export function workspaceExperience(model: ZolModel): WorkspaceExperience {
  const presentation = presentationOf(model);
  const mayBeTravel =
    !presentation || (presentation.status === "ready" && presentation.experience?.kind === "travel");
  const client = collectionEntity(model, "client");
  const trip = collectionEntity(model, "trip");
  const clientTrips = relationOf(model, "client", "trip", "trips");
  if (!mayBeTravel || !client || !trip || !clientTrips) return { kind: "generic" };
  const bookings = entityOf(model, "trip_item");
  const tripBookings = relationOf(model, "trip", "trip_item", "items")?.query;
  const days = entityOf(model, "trip_day");
  const tripDays = relationOf(model, "trip", "trip_day", "days")?.query;
  return {
    kind: "travel",
    client,
    trip,
    clientTrips: clientTrips.query,
    clientField: clientTrips.field,
    ...peopleExperience(model),
    ...(tripBookings && { bookings, tripBookings }),
    ...(tripDays && { days, tripDays }),
  };
}

export function belongsToModel(model: ZolModel, reference: ZolReference): boolean {
  return (
    reference.authorityId === model.authorityId &&
    reference.workspaceId === model.workspaceId &&
    entityOf(model, reference.entity) !== undefined
  );
}

export type RecordPageKind = "client" | "trip" | "person";

/** Which built-in page the records of an entity have. */
export function recordPageKind(model: ZolModel, entityKey: string): RecordPageKind | null {
  const experience = workspaceExperience(model);
  if (experience.kind === "generic") return null;
  const kinds = ["client", "trip", "person"] as const;
  return kinds.find((kind) => experience[kind]?.key === entityKey) ?? null;
}

/** The template for the pages of an entity; none while the blueprint isn't ready. */
export function pageTemplateOf({ blueprint }: ZolModel, entityKey: string): PageTemplate | undefined {
  if (blueprint?.status !== "ready") return undefined;
  const { pageTemplates } = blueprint.effective;
  return Object.hasOwn(pageTemplates, entityKey) ? pageTemplates[entityKey] : undefined;
}

/** Whether the records of an entity can have a page that is set up for them. */
export function hasRecordPageTemplate(model: ZolModel, entityKey: string): boolean {
  if (model.blueprint) return pageTemplateOf(model, entityKey) !== undefined;
  return recordPageKind(model, entityKey) !== null;
}

/** Whether creating a record of that entity also sets up its page. */
export function autoCreateRecordPages(model: ZolModel, entityKey: string): boolean {
  if (model.blueprint) return pageTemplateOf(model, entityKey)?.autoCreate === true;
  return ["client", "trip"].includes(recordPageKind(model, entityKey) ?? "");
}

const CLOSED_TRIP_STATUSES = ["completed", "cancelled", "refunded"];

export const isClosedTrip = ({ values }: Pick<ZolRecord, "values">): boolean =>
  CLOSED_TRIP_STATUSES.includes(String(values.status));

/** The trips that still run, the others, or both. */
export type TripGroup = "active" | "previous" | "all";

/** The statuses to ask for, or null for every trip. An empty list lets no trip pass. */
export function tripStatusFilter(trip: ZolEntity, group: TripGroup): string[] | null {
  const options = trip.fields.status?.options;
  if (group === "all" || !options?.length) return null;
  return options
    .map(({ key }) => key)
    .filter((key) => CLOSED_TRIP_STATUSES.includes(key) === (group === "previous"));
}

function monthOf(day: unknown, locale: string): string {
  if (typeof day !== "string" || !/^\d{4}-\d{2}-\d{2}$/.test(day)) return "";
  const noon = new Date(`${day}T12:00:00Z`);
  if (Number.isNaN(noon.getTime())) return "";
  return dateFormat(locale, { month: "short", year: "numeric", timeZone: "UTC" }).format(noon);
}

/** How people name a trip: its client, where it goes, and when. */
export function readableTripTitle(
  { reference, title, values, references }: Pick<ZolRecord, "reference" | "title" | "values" | "references">,
  locale = "en",
): string {
  if (reference.entity !== "trip") return title;
  const { route_summary: summary, start_date: start } = values;
  const client = references.client_id?.title;
  const route = summary && typeof summary === "string" ? summary : references.destination_id?.title;
  if (!client || !route) return readablePageTitle({ title, recordBinding: reference });
  return [client, route, monthOf(start, locale)].filter(Boolean).join(" · ");
}
