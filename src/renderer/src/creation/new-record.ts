import { changedNames } from "@renderer/records/operations/changed-names";
import type { ZolCreateInput } from "@shared/records/zol-create";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";

/** The record that the new one will belong to: the client of a trip, say. */
export interface CreationContext {
  /** The new record's field that points to it. */
  field: string;
  id: string;
  title: string;
}

export interface ZolCreateControlsProps {
  workspaceId: string;
  /** The workspace's name. */
  name: string;
  model: ZolModel;
  /** What to create; an entity that can't be created shows nothing. */
  entity: ZolEntity;
  initialValues?: ZolCreateInput["values"];
  context?: CreationContext;
  /** The words on the button. */
  label?: string;
  /** Quiet, inside another form. */
  compact?: boolean;
  onCreated?(record: ZolRecord): void;
  /** Whether the new record's page opens; it does by default. */
  navigateOnCreated?: boolean;
}

export type NewValues = ZolCreateInput["values"];

const PLACE_ESSENTIALS = ["name", "kind", "country", "parent_id"];

export function initialNewValues(
  { creation }: ZolEntity,
  given: NewValues = {},
  context?: CreationContext,
): NewValues {
  const defaults = Object.entries(creation?.defaults ?? {}).filter(([key]) => creation?.fields.includes(key));
  return { ...Object.fromEntries(defaults), ...given, ...(context && { [context.field]: context.id }) };
}

/** What was entered, once the model is another: a new field has its default, and one that is gone takes its value along. */
export function refittedValues(entity: ZolEntity, values: NewValues): NewValues {
  const { creation } = entity;
  const asked = Object.entries(values).filter(([key]) => !creation || creation.fields.includes(key));
  return { ...initialNewValues(entity), ...Object.fromEntries(asked) };
}

/** By their labels, the fields of a new record that are others than before. */
export function changedFields(before: ZolEntity, now: ZolEntity): string[] {
  const askedIn = ({ creation, fields }: ZolEntity) =>
    Object.fromEntries((creation?.fields ?? []).map((key) => [key, fields[key]]));
  return changedNames(askedIn(before), askedIn(now));
}

/** The keys of the fields to fill in: those shown at once, and the rest, which a disclosure holds. */
export function creationFields(
  { key, fields, creation }: ZolEntity,
  values: NewValues,
  context?: CreationContext,
) {
  const shown = (creation?.fields ?? Object.keys(values)).filter(
    (name) => Object.hasOwn(fields, name) && name !== context?.field,
  );
  const isPrimary = (name: string) =>
    key !== "place" || PLACE_ESSENTIALS.includes(name) || fields[name]?.required === true;
  return { primary: shown.filter(isPrimary), rest: shown.filter((name) => !isPrimary(name)) };
}
