/*
 * Builds a new proposal whose changes take back what the receipts of an old one say was written.
 * revertProposal gathers the undo changes group by group, comparing with the records and pages as
 * they are now, and hands them to prepareProposal as a single group. Nothing is written before
 * that, and one conflict in any group ends the whole revert.
 */
import type {
  ChangeGroup,
  ChangeProposal,
  ProposalInput,
  ProposedChange,
} from "@shared/changes/change-proposals";
import type { ZolModel } from "@shared/records/zol-model";
import { insist } from "./change-error";
import { type ChangeScope, takeChangeScope } from "./change-scope";
import { prepareProposal } from "./prepare-proposal";
import { type ProposalServices, readProposal } from "./proposals";
import { undoPages } from "./undo-pages";
import { undoRecord } from "./undo-record";

/** Proposes to undo what is known to be written. The user reviews that like any other proposal. */
export async function revertProposal(
  services: ProposalServices,
  workspaceId: string,
  id: unknown,
): Promise<ChangeProposal> {
  const scope = await takeChangeScope(services, workspaceId);
  const reverted = await readProposal(services, scope, id);
  const { title, groups, connection } = reverted;
  insist(connection === scope.connection, "scope-changed");
  const hasRecords = groups.some(({ receipt }) => receipt?.records);
  const model = hasRecords ? await scope.during(services.records.model(workspaceId)) : null;

  let count = 0;
  // One counter for all groups, because their changes end up in one group, where ids serve as
  // keys.
  const nextId = () => `undo-${count++}`;
  const changes: ProposedChange[] = [];
  // Backwards, so that the changes of later groups are taken back first. Groups without a receipt
  // add nothing.
  for (const group of groups.toReversed()) {
    if (model) changes.push(...(await undoRecords(services, scope, model, group, nextId)));
    const run = group.receipt?.pages;
    if (!run) continue;
    const { pages } = await scope.during(scope.store.snapshot());
    changes.push(...undoPages(run, pages, nextId));
  }
  insist(changes.length > 0, "no-changes");
  const inverse = { id: "inverse", title, dependsOn: [], changes };
  const undo: ProposalInput = { title: `Undo: ${title}`, groups: [inverse] };
  return prepareProposal(services, workspaceId, undo, { reverts: reverted.id });
}

async function undoRecords(
  { records }: ProposalServices,
  scope: ChangeScope,
  model: ZolModel,
  { receipt }: ChangeGroup,
  nextId: () => string,
): Promise<ProposedChange[]> {
  const changes: ProposedChange[] = [];
  for (const effect of receipt?.records?.effects.toReversed() ?? []) {
    // undoRecord needs the record as it is now to tell whether somebody else changed it since.
    const { record } = await scope.during(records.record(scope.workspaceId, effect.after.reference));
    changes.push(...undoRecord(effect, record, model, nextId));
  }
  return changes;
}
