/*
 * Turns proposed page and record changes into a stored proposal with diffs, without carrying them
 * out. prepareProposal checks the input and the old revision, draftProposal has the groups worked
 * out and writes the result, and the functions below go from groups down to single page changes.
 * The scope taken at the start is handed down from step to step. The checks come before the first
 * write, so a refused draft leaves the old revision as it was.
 */
import { randomUUID } from "node:crypto";
import { sha256 } from "@main/util/digest";
import {
  type ChangeDiff,
  type ChangeGroup,
  type ChangeGroupInput,
  type ChangeProposal,
  type PageChange,
  type ProposalInput,
  validProposalInput,
} from "@shared/changes/change-proposals";
import type { ContentCommand } from "@shared/content/content-command";
import type { ChangeRun } from "@shared/content/types";
import type { ZolReference } from "@shared/content/workspace-references";
import type { ZolModel } from "@shared/records/zol-model";
import type { RecordChangeSet } from "@shared/records/zol-record";
import { canonicalChange } from "@shared/util/canonical";
import { pageDiff, recordDiff } from "./change-diffs";
import { insist } from "./change-error";
import { keepRevision, writeChange } from "./change-files";
import { type ChangeScope, takeChangeScope } from "./change-scope";
import { knownMentions } from "./known-mentions";
import { checkReferences } from "./known-references";
import { withOwnIds } from "./own-ids";
import { pageCommand } from "./page-commands";
import { withPageNames } from "./page-names";
import { type ProposalServices, readProposal } from "./proposals";
import { prepareRecords } from "./record-operations";
import { unsentGroups } from "./unsent-groups";
import { withWrittenSince } from "./written-since";

const MAX_PROPOSAL_BYTES = 4_000_000;

interface PrepareOptions extends Pick<ChangeProposal, "reverts" | "continues"> {
  /** Whether no service may hear of the changes before the user has seen them. */
  isPrivate?: boolean;
  isOfAgent?: boolean;
  /** The same groups as they were drafted before. What was written since then stays. */
  drafted?: ChangeGroup[];
}

/** Works out what the changes would do, and keeps that for the user's review. Nothing is changed by it. */
export async function prepareProposal(
  services: ProposalServices,
  workspaceId: string,
  input: unknown,
  options?: PrepareOptions,
): Promise<ChangeProposal> {
  insist(validProposalInput(input), "invalid");
  const scope = await takeChangeScope(services, workspaceId);
  const { proposalId, expectedRevision } = input;
  const old = proposalId === undefined ? null : await readProposal(services, scope, proposalId);
  // An old proposal is redrafted only from the revision the caller saw: if 3 is stored, an
  // expectedRevision of 2, or none at all, ends in a conflict instead of replacing revision 3
  // unseen.
  insist(!old || (old.revision === expectedRevision && mayRedraft(old)), "conflict");
  const again = { ...options, drafted: options?.isOfAgent ? undefined : old?.groups };
  // An unsent proposal takes the agent's path even when the option isn't set. Its old groups are
  // still handed on as drafted, since the line above asks the option alone.
  const isOfAgent = options?.isOfAgent || old?.status === "unsent";
  if (!isOfAgent) return draftProposal(services, scope, input, old, again);
  const snapshot = await scope.during(scope.store.snapshot());
  const groups = withOwnIds(input.groups, snapshot);
  if (scope.store.hosted) await checkReferences(services, scope, groups, snapshot.pages);
  return draftProposal(services, scope, { ...input, groups }, old, again);
}

/** Drafts a new proposal, or the next revision of an old one. */
export async function draftProposal(
  services: ProposalServices,
  scope: ChangeScope,
  input: ProposalInput,
  old: ChangeProposal | null,
  { reverts, continues = old?.continues, isPrivate, drafted }: PrepareOptions = {},
): Promise<ChangeProposal> {
  const kinds = new Set(input.groups.flatMap(({ changes }) => changes.map(({ kind }) => kind)));
  const hasRecords = kinds.has("record");
  const model = hasRecords ? await scope.during(services.records.model(scope.workspaceId)) : null;
  // A service works out its records and hosted pages itself, so it would be told of the changes.
  const isUnsent = isPrivate === true && (hasRecords || scope.store.hosted !== undefined);
  const groups = isUnsent
    ? await unsentGroups(services, scope, model, input.groups)
    : await prepareAgain(services, scope, model, input.groups, drafted);
  const { pages } = kinds.has("page") ? await scope.during(scope.store.snapshot()) : { pages: [] };
  const { workspaceId, contentAuthority, contentRoot, connection } = scope;
  const now = Date.now();
  const proposal: ChangeProposal = {
    version: 1,
    id: old?.id ?? randomUUID(),
    workspaceId,
    contentAuthority,
    contentRoot,
    connection,
    revision: (old?.revision ?? 0) + 1,
    title: input.title.trim(),
    createdAt: old?.createdAt ?? now,
    updatedAt: now,
    status: isUnsent ? "unsent" : "drafted",
    groups: withPageNames(groups, pages),
    digest: "",
    ...(reverts !== undefined && { reverts }),
    ...(continues && { continues }),
  };
  // Comes once the other fields are set: one changed below this line would no longer be what was
  // hashed.
  proposal.digest = sha256(canonicalChange(proposal));
  insist(Buffer.byteLength(JSON.stringify(proposal)) <= MAX_PROPOSAL_BYTES, "limit");

  // The steps above wait several times, so the scope is compared once more right before writing.
  // The old revision is kept first because the new one has the same id.
  await scope.ensureSame();
  if (old) await keepRevision(scope, old);
  await writeChange(services, scope, "proposal", proposal);
  return proposal;
}

/**
 * Drafted, unsent, changes-requested and discarded are not in here, so even a refused proposal can
 * be redrafted as long as no group has a receipt or an attempt.
 */
const FINAL: ChangeProposal["status"][] = ["applying", "unresolved", "partially-applied", "applied"];

/** Once something was sent, the proposal is the record of it. */
const mayRedraft = ({ status, groups }: ChangeProposal): boolean =>
  !FINAL.includes(status) && groups.every(({ receipt, attempted }) => !receipt && !attempted);

/** What was written since they were drafted is known only once they are prepared. */
async function prepareAgain(
  services: ProposalServices,
  scope: ChangeScope,
  model: ZolModel | null,
  inputs: ChangeGroupInput[],
  drafted: ChangeGroup[] = [],
): Promise<ChangeGroup[]> {
  // The first pass shows what is there now, the merge puts it into the changes, and a second pass
  // works out the merged ones. With nothing drafted before, the merge gives back the same groups
  // and one pass is enough.
  const groups = await prepareGroups(services, scope, model, inputs);
  const merged = await Promise.all(
    groups.map((group) => {
      const before = drafted.find(({ id }) => id === group.id);
      return before ? withWrittenSince(group, before, model) : group;
    }),
  );
  const changesOf = (list: ChangeGroupInput[]) => canonicalChange(list.map(({ changes }) => changes));
  if (changesOf(merged) === changesOf(inputs)) return groups;
  const again = await prepareGroups(services, scope, model, merged);
  // The merge rests on what the first pass saw. If a page read "a" then and "ab" in the second
  // pass, its pair of id and earlier values isn't known, and the merged text would take out the
  // "b", so the draft ends in a conflict.
  const textOf = ({ id, before }: ChangeDiff) => canonicalChange([id, before]);
  const known = new Set(groups.flatMap(({ diffs }) => diffs.map(textOf)));
  // Somebody may have written once more meanwhile. What is new has another id each time.
  insist(
    again.every(({ diffs }) => diffs.every((diff) => !diff.before || known.has(textOf(diff)))),
    "conflict",
  );
  return again;
}

async function prepareGroups(
  services: ProposalServices,
  scope: ChangeScope,
  model: ZolModel | null,
  inputs: ChangeGroupInput[],
): Promise<ChangeGroup[]> {
  const groups: ChangeGroup[] = [];
  // Groups are prepared apart and don't see each other's results, so a page or record may turn up
  // in one group only: if two groups both have the diff page:p1, the second is refused.
  const changed = new Set<string>();
  for (const input of inputs) {
    const group = await prepareGroup(services, scope, model, input);
    insist(group.diffs.length > 0, "no-changes");
    for (const { id } of group.diffs) {
      insist(!changed.has(id), "overlapping-groups");
      changed.add(id);
    }
    groups.push(group);
  }
  return groups;
}

async function prepareGroup(
  services: ProposalServices,
  scope: ChangeScope,
  model: ZolModel | null,
  input: ChangeGroupInput,
): Promise<ChangeGroup> {
  // Records come first, since a page change can name a record that the same group creates, and
  // finds it in their bindings.
  const recordChanges = input.changes.filter((change) => change.kind === "record");
  const records =
    model && recordChanges.length > 0
      ? await prepareRecords(services, scope, model, recordChanges)
      : undefined;
  const pageChanges = input.changes.filter((change) => change.kind === "page");
  const pages = await preparePages(services, scope, pageChanges, records?.bindings);
  const recordDiffs = model && records ? records.effects.map((effect) => recordDiff(effect, model)) : [];
  return {
    ...input,
    status: "drafted",
    diffs: [...recordDiffs, ...(pages?.effects.map(pageDiff) ?? [])],
    ...(records && { records }),
    ...(pages && { pages }),
  };
}

/** Tries the changes one after another, so that each finds the pages as the earlier ones leave them. */
async function preparePages(
  services: ProposalServices,
  scope: ChangeScope,
  changes: PageChange[],
  bindings?: RecordChangeSet["bindings"],
): Promise<ChangeRun | undefined> {
  if (changes.length === 0) return undefined;
  const { pages } = await scope.during(scope.store.snapshot());
  const commands: ContentCommand[] = [];
  let run: ChangeRun | undefined;
  for (const change of changes) {
    const record = await recordOf(services, scope, change, bindings);
    // A run's effects hold the pages as its commands leave them, and these take the place of the
    // stored ones for the next change.
    const changed = new Map(run?.effects.map(({ after }) => [after.id, after]));
    const current = pages.map((page) => changed.get(page.id) ?? page);
    const mentions = await knownMentions(services, scope, change.body ?? "", current);
    commands.push(await scope.during(pageCommand(change, current, record, mentions)));
    // The store gets all commands from the first one on, not just the new one: three changes make
    // runs of one, two and three commands, and only the last, which covers them all, is returned.
    // The array is copied because it keeps growing.
    run = await scope.during(scope.store.prepareChanges([...commands]));
  }
  return run;
}

/** The record that a page change names, which exists or comes into being with the same group. */
async function recordOf(
  { records }: ProposalServices,
  scope: ChangeScope,
  { recordFrom, reference }: PageChange,
  bindings: RecordChangeSet["bindings"] = {},
): Promise<ZolReference | null> {
  if (recordFrom !== undefined) {
    // Without hasOwn, a name such as constructor would find something on a plain object and pass
    // as a record.
    const created = Object.hasOwn(bindings, recordFrom) && bindings[recordFrom];
    insist(created, "invalid");
    return created;
  }
  // The answer is dropped. The read is there so that a failing one stops the draft here.
  if (reference) await scope.during(records.record(scope.workspaceId, reference));
  return reference ?? null;
}
