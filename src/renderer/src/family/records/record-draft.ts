import { withNewer } from "@renderer/util/with-newer";
import { type FamilyInput, type FamilyRecord, familyAuthoredFields } from "@shared/records/family-records";

const TEXTS = ["title", ...familyAuthoredFields] as const;

/** All that can be typed of a record. */
export type RecordTexts = Record<(typeof TEXTS)[number], string>;

export interface RecordDraft extends RecordTexts {
  /**
   * As it was when the editor opened; null for a new one. A save builds on this and not on what is read since, or it
   * would undo what another member has changed meanwhile.
   */
  record: FamilyRecord | null;
  /** The last command that carried it. */
  requestId?: string;
}

const textIn = (record: FamilyRecord | null, name: keyof RecordTexts) =>
  String((name === "title" ? record?.title : record?.fields[name]) ?? "");

const isChanged = (draft: RecordDraft, name: keyof RecordTexts) => draft[name] !== textIn(draft.record, name);

/** Does it hold what would be lost with it? */
export const isTyped = (draft: RecordDraft) => TEXTS.some((name) => isChanged(draft, name));

const textsIn = (textOf: (name: keyof RecordTexts) => string) =>
  Object.fromEntries(TEXTS.map((name) => [name, textOf(name)])) as RecordTexts;

/** Given a draft that was overtaken by this record, what the user had typed stays. */
export function draftOf(record: FamilyRecord | null, overtaken: RecordDraft | null = null): RecordDraft {
  const texts = textsIn((name) => textIn(record, name));
  if (!overtaken?.record) return { ...texts, record };
  const opened = textsIn((name) => textIn(overtaken.record, name));
  const typed = textsIn((name) => overtaken[name]);
  return { ...withNewer(opened, typed, texts, { longTexts: ["notes"] }), record };
}

/** The record as a command has it: the typed texts, and all else as it was. */
export function writtenRecord(draft: RecordDraft, kind: FamilyInput["kind"]): FamilyInput {
  const { record, title } = draft;
  return {
    kind,
    title: title.trim(),
    fields: Object.fromEntries(familyAuthoredFields.map((name) => [name, draft[name].trim()])),
    accessClass: record?.accessClass === "personal" ? "personal" : "shared",
    ownerActor: record?.ownerActor ?? null,
    links: record?.links ?? [],
    evidence: record?.evidence ?? [],
  };
}
