import type { FamilyInput, FamilyRecord } from "@shared/records/family-records";

/** What is typed of a record. */
export interface RecordDraft {
  /**
   * As it was when the editor opened; null for a new one. A save builds on this and not on what is read since, or it
   * would undo what another member has changed meanwhile.
   */
  record: FamilyRecord | null;
  title: string;
  notes: string;
  /** The last command that carried it. */
  requestId?: string;
}

const textsOf = (record: FamilyRecord | null) => ({
  title: record?.title ?? "",
  notes: String(record?.fields.notes ?? ""),
});

/** Does it hold what would be lost with it? */
export function isTyped({ record, title, notes }: RecordDraft): boolean {
  const before = textsOf(record);
  return title !== before.title || notes !== before.notes;
}

/** Given a draft that was overtaken by this record, what the user had typed stays. */
export function draftOf(record: FamilyRecord | null, overtaken: RecordDraft | null = null): RecordDraft {
  const texts = textsOf(record);
  if (!overtaken?.record) return { record, ...texts };
  const before = textsOf(overtaken.record);
  return {
    record,
    title: overtaken.title === before.title ? texts.title : overtaken.title,
    notes: overtaken.notes === before.notes ? texts.notes : overtaken.notes,
  };
}

/** The record as a command has it: the typed texts, and all else as it was. */
export function writtenRecord({ record, title, notes }: RecordDraft, kind: FamilyInput["kind"]): FamilyInput {
  return {
    kind,
    title: title.trim(),
    fields: { notes: notes.trim() },
    accessClass: record?.accessClass === "personal" ? "personal" : "shared",
    ownerActor: record?.ownerActor ?? null,
    links: record?.links ?? [],
    evidence: record?.evidence ?? [],
  };
}
