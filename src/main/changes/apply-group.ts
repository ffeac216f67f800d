import { shapeOf } from "@main/content/store/change-runs";
import type { ChangeGroup, ChangeProposal } from "@shared/changes/change-proposals";
import type { ChangeRun } from "@shared/content/types";
import type { RecordChangeSet } from "@shared/records/zol-record";
import { canonicalChange } from "@shared/util/canonical";
import { mapWithConcurrency } from "@shared/util/concurrency";
import { insist } from "./change-error";
import type { ChangeScope, ChangeServices } from "./change-scope";

const RECORDS_AT_ONCE = 4;

/** One attempt to apply a proposal. */
export interface ApplyRun {
  records: ChangeServices["records"];
  scope: ChangeScope;
  proposal: ChangeProposal;
  /** Writes the proposal as it stands. */
  save(): Promise<void>;
}

/** The name under which the store takes the group's page changes, and takes them once. */
const batchId = ({ proposal }: ApplyRun, { batch, id }: ChangeGroup) => batch ?? `${proposal.id}-${id}`;

/** The group's page changes as far as the store has them. */
export async function committedPages(run: ApplyRun, group: ChangeGroup): Promise<ChangeRun | null> {
  return group.pages ? run.scope.store.appliedChanges(batchId(run, group)) : null;
}

export function addReceipt(group: ChangeGroup, written: { records?: RecordChangeSet; pages?: ChangeRun }) {
  group.receipt = { ...group.receipt, ...written, checkedAt: Date.now() };
}

/** Before anything is written: notes what an interrupted attempt wrote, and refuses what has moved since the review. */
export async function checkGroup(run: ApplyRun, group: ChangeGroup): Promise<void> {
  const { records, scope, save } = run;
  await scope.ensureSame();
  if (group.records) {
    const current = await scope.during(
      records.recordChanges(scope.workspaceId, "preflight", selectionOf(group.records)),
    );
    if (current.status === "applied") {
      addReceipt(group, { records: current });
      await save();
    }
  }
  if (!group.pages) return;
  const committed = group.receipt?.pages ?? (await scope.during(committedPages(run, group)));
  if (committed) addReceipt(group, { pages: committed });
  else group.pages = await currentPages(run, group, group.pages);
}

export async function applyGroup(run: ApplyRun, group: ChangeGroup): Promise<void> {
  await run.scope.ensureSame();
  group.status = "applying";
  delete group.error;
  delete group.refused;
  await run.save();
  const earlier = group.receipt;
  if (group.records && !earlier?.records) await applyRecords(run, group, group.records);
  if (group.pages) await applyPages(run, group, group.pages);
  await readBack(run, group, earlier);
  group.status = "applied";
  await run.save();
}

const selectionOf = ({ id, digest }: RecordChangeSet) => ({ id, digest });

async function applyRecords(run: ApplyRun, group: ChangeGroup, prepared: RecordChangeSet): Promise<void> {
  const { records, scope, save } = run;
  group.attempted = { ...group.attempted, records: true };
  await save();
  const applied = await scope.during(
    records.recordChanges(scope.workspaceId, "apply", selectionOf(prepared)),
  );
  insist(applied.status === "applied", "unresolved");
  addReceipt(group, { records: applied });
  await save();
}

async function applyPages(run: ApplyRun, group: ChangeGroup, prepared: ChangeRun): Promise<void> {
  const { scope, save } = run;
  const pages = await currentPages(run, group, prepared);
  group.pages = pages;
  group.attempted = { ...group.attempted, pages: true };
  await save();
  // Once written, the same batch only publishes its plain files again.
  addReceipt(group, {
    pages: await scope.store.applyChanges(batchId(run, group), pages, "local-desktop-user"),
  });
  await save();
}

/** The run as it would turn out now, which must still be what was approved. One that was written stays as it is. */
async function currentPages(run: ApplyRun, group: ChangeGroup, prepared: ChangeRun): Promise<ChangeRun> {
  const { scope, proposal } = run;
  if (group.receipt?.pages || (await scope.during(committedPages(run, group)))) return prepared;
  const now = await scope.during(scope.store.prepareChanges(prepared.commands));
  // To the letter the same, so that a hosted store knows a repeated write again.
  if (now.digest === prepared.digest) return prepared;
  const hasOwnNeighbours = proposal.groups.some(({ receipt }) => receipt?.pages);
  insist(hasOwnNeighbours && outcomeOf(now) === outcomeOf(prepared), "conflict");
  return now;
}

/** What a run does to its pages. An earlier group may have given them new neighbours, which matters where one moves. */
function outcomeOf({ commands, effects }: ChangeRun): string {
  const moved = new Set(commands.map((command) => command.type === "move-page" && command.id));
  return canonicalChange(
    effects.map(({ before, after, afterNextId }) => [
      shapeOf(before),
      shapeOf(after),
      moved.has(after.id) && afterNextId,
    ]),
  );
}

/**
 * Only what records and pages show afterwards counts as applied. What an earlier attempt wrote may have been edited since,
 * so its receipt is enough.
 */
async function readBack(
  { records, scope }: ApplyRun,
  { receipt }: ChangeGroup,
  earlier: ChangeGroup["receipt"],
): Promise<void> {
  const written = earlier?.records ? [] : (receipt?.records?.effects ?? []);
  await mapWithConcurrency(written, RECORDS_AT_ONCE, async ({ after }) => {
    const { record } = await scope.during(records.record(scope.workspaceId, after.reference));
    insist(record.revision === after.revision, "readback-conflict");
  });
  if (!receipt?.pages || earlier?.pages) return;
  const { pages } = await scope.during(scope.store.snapshot());
  const revisions = new Map(pages.map(({ id, revision }) => [id, revision]));
  insist(
    receipt.pages.effects.every(({ after }) => revisions.get(after.id) === after.revision),
    "readback-conflict",
  );
}
