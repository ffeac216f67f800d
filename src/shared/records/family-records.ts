/*
 * Shapes and guards for the records of a household, both what a member writes and what comes back
 * as stored. One set of content fields is spread into `familyInput` and `familyRecord`, so the two
 * agree on titles, links and evidence, while the input narrows kind, access and fields. A stored
 * record passes its schema first and then the rules that depend on its kind and workspace. A page
 * of records is tested as an envelope, and its rows then go one by one through the record check.
 */
import {
  accepts,
  anyObject,
  boundedList,
  boundedText,
  filledText,
  jsonLength,
  requestId,
  wholeFrom,
} from "@shared/util/shapes";
import * as z from "zod/mini";
import type { ZolWorkspace } from "./record-reference";

/**
 * Compared with `jsonLength` of the whole body, so it can refuse what passes the single limits:
 * 100 evidence ids of 500 characters are 50,000 characters already.
 */
const MAX_BODY_LENGTH = 30_000;
export const MAX_FAMILY_TITLE_LENGTH = 300;
export const MAX_FAMILY_NOTES_LENGTH = 4_000;
const MAX_LINKS = 100;
const MAX_ROWS = 100;

export const familyKinds = [
  "person",
  "relationship",
  "commitment",
  "service",
  "property",
  "grocery_note",
  "finance_account",
  "finance_allocation",
  "finance_adjustment",
  "investment",
  "media_annotation",
  "photo_album",
  "health_record",
  "document",
  "correspondence",
  "message_review",
  "note",
  "family_person",
  "personal_trip",
] as const;

export type FamilyKind = (typeof familyKinds)[number];

/** What may be written here; the rest comes from imported sources. */
export const familyAuthoredKinds = ["commitment", "grocery_note", "media_annotation", "note"] as const;

const familyAccess = ["shared", "finance", "messages", "health", "personal"] as const;

type FamilyAccess = (typeof familyAccess)[number];

/** Records of these kinds are seen with exactly this access; the others with whatever they say. */
const familyMinimumAccess: Partial<Record<FamilyKind, FamilyAccess>> = {
  person: "personal",
  relationship: "personal",
  photo_album: "personal",
  document: "personal",
  service: "finance",
  property: "finance",
  finance_account: "finance",
  finance_allocation: "finance",
  finance_adjustment: "finance",
  investment: "finance",
  health_record: "health",
  correspondence: "messages",
  message_review: "messages",
};

/** Ids of records, requests, people and what else the family area names. */
export const familyKey = requestId;

export const validFamilyKey = (value: unknown): value is string => familyKey.safeParse(value).success;

/**
 * Takes whatever `Date.parse` can read, a bare day as well as a full time. The text stays as it
 * was written, so two texts of the same moment may differ.
 */
export const dateText = z.string().check(z.refine((text) => !Number.isNaN(Date.parse(text))));

/**
 * Spread first in `familyInput` and `familyRecord`; a key that is named after the spread replaces
 * the one from here, which is how the input gets its narrower `accessClass` and `fields`.
 */
const content = {
  title: filledText(MAX_FAMILY_TITLE_LENGTH),
  fields: anyObject,
  accessClass: z.enum(familyAccess),
  /** The member of the household that it belongs to. */
  ownerActor: z.nullable(boundedText(200)),
  links: boundedList(z.strictObject({ id: familyKey, kind: z.enum(familyKinds) }), MAX_LINKS),
  evidence: boundedList(
    z.strictObject({
      source: z.string().check(z.regex(/^[a-z][a-z0-9_-]{1,80}$/)),
      id: boundedText(500, 1),
      url: z.optional(z.string().check(z.startsWith("https://"))),
      observedAt: z.optional(dateText),
    }),
    MAX_LINKS,
  ),
};

const isShortEnough = z.refine((body) => jsonLength(body) <= MAX_BODY_LENGTH);

/**
 * Strict, so a field besides `notes` fails the whole input. Its keys also make up
 * `familyAuthoredFields`, so a field added here appears there too.
 */
const authoredFields = z.strictObject({ notes: z.optional(boundedText(MAX_FAMILY_NOTES_LENGTH)) });

/** What somebody may write of a record besides its title; all of it is text. */
export const familyAuthoredFields = z.keyof(authoredFields).options;

/** What somebody writes; an owner goes with what is personal, and only with that. */
export const familyInput = z
  .strictObject({
    ...content,
    kind: z.enum(familyAuthoredKinds),
    accessClass: z.enum(["shared", "personal"]),
    fields: authoredFields,
  })
  .check(
    isShortEnough,
    z.refine(({ accessClass, ownerActor }) =>
      accessClass === "personal" ? Boolean(ownerActor) : ownerActor === null,
    ),
  );

export type FamilyInput = z.infer<typeof familyInput>;

export const familyReference = z.object({
  authority: z.literal("zol"),
  authorityId: z.string(),
  workspaceId: z.string(),
  entity: z.enum(familyKinds),
  recordId: familyKey,
});

/**
 * The kind has no key of its own here; it is `reference.entity`. The revision starts at 1, which
 * leaves 0 to mean that no record exists yet.
 */
export const familyRecord = z.object({
  ...content,
  reference: familyReference,
  archived: z.boolean(),
  revision: wholeFrom(1),
  createdAt: dateText,
  updatedAt: dateText,
});

export type FamilyRecord = z.infer<typeof familyRecord>;

export const isOfWorkspace = (reference: ZolWorkspace, { authorityId, workspaceId }: ZolWorkspace) =>
  reference.authorityId === authorityId && reference.workspaceId === workspaceId;

/**
 * Tells about the value without changing it: the parsed copy serves the checks, and the caller
 * goes on with its own object. A kind without an entry in `familyMinimumAccess` is compared with
 * its own access and so passes. A "health_record" marked "shared" fails, while a "note" passes
 * with any class of the list.
 */
export function validFamilyRecord(value: unknown, workspace: ZolWorkspace): value is FamilyRecord {
  const { data } = familyRecord.safeParse(value);
  if (!data) return false;
  const { reference, title, fields, accessClass, ownerActor, links, evidence } = data;
  const kind = reference.entity;
  return (
    isOfWorkspace(reference, workspace) &&
    accessClass === (familyMinimumAccess[kind] ?? accessClass) &&
    jsonLength({ kind, title, fields, accessClass, ownerActor, links, evidence }) <= MAX_BODY_LENGTH
  );
}

/**
 * Limit and offset may be missing here, but `validFamilyRecordPage` needs both, so a caller
 * settles their values before it compares the reply.
 */
const listInput = z.object({
  kind: z.enum(familyKinds),
  includeArchived: z.optional(z.boolean()),
  limit: z.optional(wholeFrom(1).check(z.maximum(MAX_ROWS))),
  offset: z.optional(wholeFrom(0)),
});

/** Which records of one kind to list. */
export type FamilyListInput = z.infer<typeof listInput>;

export const validFamilyListInput = accepts(listInput);

/**
 * `z.custom` without a check lets any value through, so this schema proves nothing about the rows;
 * `validFamilyRecordPage` has to test them.
 */
const recordPage = z.object({
  rows: z.array(z.custom<FamilyRecord>()),
  total: wholeFrom(0),
  limit: z.int(),
  offset: z.int(),
  checkedAt: z.int(),
});

export type FamilyRecordPage = z.infer<typeof recordPage>;

/** Whether this is the very page that was asked for. */
export function validFamilyRecordPage(
  value: unknown,
  { kind, limit, offset }: Required<FamilyListInput>,
  workspace: ZolWorkspace,
): value is FamilyRecordPage {
  const { data } = recordPage.safeParse(value);
  // The reply must repeat the limit and offset of the request, or a late answer to another page
  // could be taken for this one. Fewer rows than the limit are fine, and so are none, since
  // `every` holds for an empty list.
  return (
    data !== undefined &&
    data.limit === limit &&
    data.offset === offset &&
    data.rows.length <= limit &&
    data.rows.every((row) => validFamilyRecord(row, workspace) && row.reference.entity === kind)
  );
}
