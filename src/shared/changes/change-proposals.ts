import { localId as id } from "@shared/content/content-id";
import { type PageDocument, validPageDocument } from "@shared/content/page-document";
import type { ChangeRun } from "@shared/content/types";
import { zolReference } from "@shared/content/workspace-references";
import type { RecordChangeSet } from "@shared/records/zol-record";
import {
  accepts,
  areDistinct,
  boundedList,
  boundedText,
  fieldKey,
  filledText,
  mapOf,
  unchecked,
  wholeFrom,
} from "@shared/util/shapes";
import * as z from "zod/mini";

const MAX_INPUT_LENGTH = 500_000;
const MAX_GROUPS = 20;
const MAX_CHANGES = 50;
const MAX_VALUE_LENGTH = 30_000;
const MAX_TITLE_LENGTH = 240;

const title = boundedText(MAX_TITLE_LENGTH);

const value = z.union([z.null(), z.boolean(), boundedText(MAX_VALUE_LENGTH), z.number()]);

const recordFields = {
  kind: z.literal("record"),
  id,
  expectedRevision: z.optional(boundedText(100)),
  values: z.optional(mapOf(value, { key: fieldKey })),
  /** Fields that point at records which the same group creates, each by the id of that change. */
  links: z.optional(mapOf(z.string(), { key: fieldKey })),
};

const recordChange = z.discriminatedUnion("action", [
  z.strictObject({
    ...recordFields,
    action: z.literal("create"),
    entity: id,
    reference: unchecked<unknown>(),
  }),
  z.strictObject({
    ...recordFields,
    action: z.enum(["update", "archive", "restore"]),
    reference: zolReference,
    entity: unchecked<unknown>(),
  }),
]);

const idIfAny = z.nullish(id);
const pageFields = {
  kind: z.literal("page"),
  id,
  expectedRevision: z.optional(wholeFrom(1)),
  title: z.optional(boundedText(180)),
  body: z.optional(boundedText(100_000)),
  document: z.nullish(z.custom<PageDocument>(validPageDocument)),
  parentId: idIfAny,
  beforeId: idIfAny,
  reference: z.nullish(zolReference),
  /** The change of the same group that creates the page's record. */
  recordFrom: z.optional(z.string()),
};

const pageChange = z.discriminatedUnion("action", [
  z.strictObject({ ...pageFields, action: z.literal("create"), pageId: z.optional(id) }),
  z.strictObject({
    ...pageFields,
    action: z.enum(["update", "move", "bind", "trash", "restore"]),
    pageId: id,
  }),
]);

export type RecordChange = z.infer<typeof recordChange>;
export type PageChange = z.infer<typeof pageChange>;
export type ProposedChange = RecordChange | PageChange;

const groupInput = z.strictObject({
  id,
  title,
  /** Groups before this one, without which it must not be applied. */
  dependsOn: z.array(z.string()),
  changes: boundedList(z.discriminatedUnion("kind", [recordChange, pageChange]), MAX_CHANGES, 1),
});

export type ChangeGroupInput = z.infer<typeof groupInput>;

const proposalInput = z
  .strictObject({
    title: filledText(MAX_TITLE_LENGTH),
    groups: boundedList(groupInput, MAX_GROUPS, 1),
    /** The proposal to draft anew, at the revision that the sender saw. */
    proposalId: z.optional(id),
    expectedRevision: unchecked<number>(),
  })
  .check(
    z.refine(
      ({ proposalId, expectedRevision }) =>
        proposalId === undefined || Number.isSafeInteger(expectedRevision),
    ),
    z.refine(({ groups }) => pointsBackwards(groups)),
  );

/** What an agent or the page proposes. */
export type ProposalInput = z.infer<typeof proposalInput>;

export const validProposalInput = accepts(proposalInput, MAX_INPUT_LENGTH);

/** No id stands twice, and groups and changes build only on earlier ones. */
function pointsBackwards(groups: ChangeGroupInput[]): boolean {
  const groupIds = new Set<string>();
  const changeIds = new Set<string>();
  for (const group of groups) {
    if (groupIds.has(group.id) || !group.dependsOn.every((earlier) => groupIds.has(earlier))) return false;
    groupIds.add(group.id);
    const created = new Set<string>();
    for (const change of group.changes) {
      if (changeIds.has(change.id) || !recordsBehind(change).every((earlier) => created.has(earlier))) {
        return false;
      }
      changeIds.add(change.id);
      if (change.kind === "record" && change.action === "create") created.add(change.id);
    }
  }
  return true;
}

function recordsBehind(change: ProposedChange): string[] {
  if (change.kind === "record") return Object.values(change.links ?? {});
  return change.recordFrom === undefined ? [] : [change.recordFrom];
}

const selection = z.strictObject({
  id: z.string(),
  revision: z.int(),
  digest: z.string(),
  groups: z.array(z.string()).check(z.minLength(1), z.refine(areDistinct)),
});

/** The groups that the user approves, of exactly the proposal that was on the screen. */
export type ChangeSelection = z.infer<typeof selection>;

export const validChangeSelection = accepts(selection);

const proposalRevision = z.object({ id: z.string(), revision: z.int() });

/** A proposal as it was on the screen. */
export type ProposalRevision = z.infer<typeof proposalRevision>;

export const validProposalRevision = accepts(proposalRevision);

const refusal = z.extend(proposalRevision, {
  /** Asks for another draft in place of giving up on the proposal. */
  requestChanges: unchecked<boolean>(),
});

export type ChangeRefusal = z.infer<typeof refusal>;

export const validChangeRefusal = accepts(refusal);

/** One record or page as it was and as it will be, for the user's eyes. */
export interface ChangeDiff {
  id: string;
  kind: "record" | "page";
  label: string;
  /** The labels of a record's fields. */
  labels?: Record<string, string>;
  /** What the pages are called that a page's place names by their ids. */
  pageNames?: Record<string, string>;
  /** Null for something new. */
  before: Record<string, unknown> | null;
  after: Record<string, unknown>;
}

type ChangeGroupStatus =
  "drafted" | "applying" | "applied" | "partially-applied" | "conflicted" | "unresolved";

export interface ChangeGroup extends ChangeGroupInput {
  status: ChangeGroupStatus;
  diffs: ChangeDiff[];
  records?: RecordChangeSet;
  pages?: ChangeRun;
  /** The name under which a service takes the page changes, once, as they were approved. */
  batch?: string;
  /** What was sent, whether or not an answer came. */
  attempted?: { records?: true; pages?: true };
  /** What is known to be written. */
  receipt?: { records?: RecordChangeSet; pages?: ChangeRun; checkedAt: number };
  /** The code of what stopped the group. */
  error?: string;
  /** Whether that was an answer for good, which left nothing written. */
  refused?: true;
}

export interface ChangeApproval extends ChangeSelection {
  at: number;
  actor: "local-desktop-user";
  connection: string;
}

/** A reviewed group of changes to records and pages. Only the user's approval applies it. */
export interface ChangeProposal {
  version: 1;
  id: string;
  workspaceId: string;
  contentAuthority: string;
  contentRoot: string;
  connection: string;
  revision: number;
  title: string;
  createdAt: number;
  updatedAt: number;
  /** "unsent" until the user lets a service work it out; its diffs then only show what was drafted. */
  status: ChangeGroupStatus | "unsent" | "discarded" | "changes-requested";
  groups: ChangeGroup[];
  digest: string;
  approval?: ChangeApproval;
  /** The proposal that this one undoes. */
  reverts?: string;
  /** The proposal whose remaining groups these were. They are no part of it any more. */
  continues?: { id: string; groups: string[] };
}
