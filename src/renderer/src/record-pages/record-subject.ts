import { bookingTrip } from "@renderer/records/booking-trip";
import type { ZolReference } from "@shared/content/workspace-references";
import { personProfilePresentation } from "@shared/records/page-layouts";
import type { PersonPagePresentation } from "@shared/records/page-presentations";
import { type RecordProfile, recordProfile, relationshipProfile } from "@shared/records/record-profile";
import {
  type RecordPageKind,
  recordPageKind,
  type TravelExperience,
  workspaceExperience,
} from "@shared/records/workspace-experience";
import type { ZolEntity, ZolModel, ZolQuery } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";

/** What every part of a record's page works with. */
export interface RecordPageProps {
  workspaceId: string;
  name: string;
  subject: RecordSubject;
  title: string;
  /** The service can't be reached, or refuses; the record is the last that is known. */
  offline: boolean;
  open(reference: ZolReference, tab?: string, bookingId?: string): void;
}

type NamedReference = ZolRecord["references"][string];

/** What decides how the page of a record looks. */
export interface RecordSubject {
  model: ZolModel;
  record: ZolRecord;
  /** The record as the page tells it, with what is known better elsewhere. */
  shown: ZolRecord;
  entity: ZolEntity;
  kind: RecordPageKind | "other";
  /** Nothing in a generic workspace. */
  travel?: TravelExperience;
  /** The trip of a booking. */
  trip?: NamedReference;
  /** The person that a relationship is about. */
  person?: NamedReference;
  /** Shown as a profile rather than as a list of fields. */
  profile?: RecordProfile;
  personLayout: PersonPagePresentation | null;
  /** What can be read of the records that belong to this one. */
  related: ZolQuery[];
  /** The agency keeps the core of a trip elsewhere, so there is little to see of it here. */
  isAdvisorCore: boolean;
}

/** Nothing for a record of an entity that the model doesn't have. */
export function recordSubject(model: ZolModel, record: ZolRecord): RecordSubject | undefined {
  const entityKey = record.reference.entity;
  const entity = model.entities.find(({ key }) => key === entityKey);
  if (!entity) return undefined;
  const experience = workspaceExperience(model);
  const capabilities = model.blueprint?.status === "ready" ? model.blueprint.effective.capabilities : [];
  return {
    model,
    record,
    shown: record,
    entity,
    kind: recordPageKind(model, entityKey) ?? "other",
    travel: experience.kind === "travel" ? experience : undefined,
    trip: bookingTrip(model, record),
    person: relationshipProfile(model, record),
    profile: recordProfile(model, entity),
    personLayout: personProfilePresentation(model, record.reference),
    related: model.queries.filter(({ contextEntity }) => contextEntity === entityKey),
    isAdvisorCore: !!capabilities?.includes("advisor-editable-trip-core"),
  };
}
