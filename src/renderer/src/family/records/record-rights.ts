import type { FamilyRecordsModel } from "@shared/records/family-overview";
import {
  type FamilyInput,
  type FamilyKind,
  type FamilyRecord,
  familyAuthoredFields,
  familyAuthoredKinds,
} from "@shared/records/family-records";
import { isString } from "@shared/util/guards";

/** What this member may write in the household. */
export interface FamilyRights {
  write: boolean;
  /** Also what belongs to one person. */
  personal: boolean;
}

/** `writable` is the word of the record model; the household's own is not known before it was read. */
export function familyRights(writable: boolean, model: FamilyRecordsModel | null): FamilyRights {
  const can = (capability: string) => model?.capabilities.includes(capability) ?? false;
  return { write: writable && can("family:write"), personal: can("personal:write") };
}

export const isAuthored = (kind: FamilyKind): kind is FamilyInput["kind"] =>
  familyAuthoredKinds.some((authored) => authored === kind);

const isAuthoredField = ([name, value]: [string, unknown]) =>
  isString(value) && familyAuthoredFields.some((authored) => authored === name);

/** Only a record that holds nothing but what can be typed: a change would lose the rest. */
export function mayChange(record: FamilyRecord, { write, personal }: FamilyRights): boolean {
  const { reference, fields, accessClass, ownerActor } = record;
  return (
    write &&
    isAuthored(reference.entity) &&
    Object.entries(fields).every(isAuthoredField) &&
    (accessClass === "shared" || (accessClass === "personal" && personal && Boolean(ownerActor)))
  );
}
