import { type ZolReference, zolReference } from "@shared/content/workspace-references";
import { anyObject, boundedList, mapOf, unchecked } from "@shared/util/shapes";
import * as z from "zod/mini";
import { belongsToWorkspace, referenceOf, type ZolWorkspace } from "./record-reference";

const MAX_EFFECTS = 200;

const namedReference = z.object({ reference: zolReference, title: z.string() });

const record = z.object({
  reference: zolReference,
  title: z.string(),
  revision: z.string(),
  values: anyObject,
  /** The records that its reference fields point to. */
  references: mapOf(namedReference),
  archived: unchecked<boolean>(),
  /** When it last changed where it comes from, in the words of the service. */
  sourceTime: unchecked<string>(),
});

/** One record, as replies carry it. */
export type ZolRecord = z.infer<typeof record>;

/** The record and all that it points to belong to the workspace that the reply is from. */
export function validZolRecord(value: unknown, workspace: ZolWorkspace): value is ZolRecord {
  const { data } = record.safeParse(value);
  return (
    data !== undefined &&
    [data, ...Object.values(data.references)].every(({ reference }) =>
      belongsToWorkspace(reference, workspace),
    )
  );
}

const filedOn = z.object({ reference: zolReference, title: unchecked<string>() });

const document = z.object({
  reference: referenceOf("file"),
  name: z.string(),
  excerpt: z.string(),
  links: z.array(z.nullish(filedOn)),
  audit: z.array(z.unknown()),
  owner: z.optional(filedOn),
  originalName: unchecked<string>(),
  mime: unchecked<string>(),
  size: unchecked<number>(),
  digest: unchecked<string>(),
  category: unchecked<string>(),
  /** "ready" once the text can be searched. */
  indexState: unchecked<string>(),
  text: unchecked<string>(),
});

/** A file filed on records. */
export type ZolDocument = z.infer<typeof document>;

/** What is sent to file a document on a record. */
export interface DocumentSave {
  requestId: string;
  modelDigest: string;
  name: string;
  originalName: string;
  mime: string;
  /** In bytes. */
  size: number;
  /** SHA-256 of the bytes. */
  digest: string;
  category: string;
  /** What the file says, for searching. */
  text: string;
  /** The record that the document is filed on. */
  owner: ZolReference;
  ownerRevision: string;
  links: ZolReference[];
  /** An equal document that is filed already; otherwise the bytes come along. */
  reuseId?: string;
  contentBase64?: string;
}

export function validZolDocument(value: unknown, workspace: ZolWorkspace): value is ZolDocument {
  const { data } = document.safeParse(value);
  return (
    data !== undefined &&
    [data, data.owner, ...data.links].every((item) => !item || belongsToWorkspace(item.reference, workspace))
  );
}

const changeSet = z.object({
  id: z.string(),
  digest: z.string(),
  /** Whose access the changes were prepared with. */
  principal: z.custom<{ actor?: string; role?: string }>((value) => value !== undefined && value !== null),
  status: z.enum(["prepared", "applied"]),
  effects: boundedList(
    z.object({ before: z.optional(z.custom<ZolRecord>()), after: z.custom<ZolRecord>() }),
    MAX_EFFECTS,
  ),
  /** The records that the operations' names stand for. */
  bindings: mapOf(zolReference),
});

/** Changes to several records, prepared to be applied as one. */
export type RecordChangeSet = z.infer<typeof changeSet>;

export function validRecordChangeSet(value: unknown, workspace: ZolWorkspace): value is RecordChangeSet {
  const { data } = changeSet.safeParse(value);
  if (!data) return false;
  const { effects, bindings } = data;
  const isChanged = ({ entity, recordId }: ZolReference) =>
    effects.some(
      ({ after: { reference } }) => reference.entity === entity && reference.recordId === recordId,
    );
  return (
    effects.every(
      ({ before, after }) =>
        (before === undefined || validZolRecord(before, workspace)) && validZolRecord(after, workspace),
    ) && Object.values(bindings).every((bound) => belongsToWorkspace(bound, workspace) && isChanged(bound))
  );
}
