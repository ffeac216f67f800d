import { randomUUID } from "node:crypto";
import { isDeepStrictEqual } from "node:util";
import {
  type ChangeApproval,
  type ChangeGroup,
  type ChangeProposal,
  type ChangeSelection,
  validChangeSelection,
} from "@shared/changes/change-proposals";
import { type ApplyRun, applyGroup, checkGroup } from "./apply-group";
import { insist } from "./change-error";
import { writeChange } from "./change-files";
import { takeChangeScope } from "./change-scope";
import { type ProposalServices, readProposal } from "./proposals";
import { settleFailure } from "./settle-failure";

/**
 * Applies the groups that the user approved, in their order. Every step is on disk before the next one begins, so that a
 * retry after a crash repeats nothing. Whatever stops it on the way is told by the proposal.
 */
export async function applyProposal(
  services: ProposalServices,
  workspaceId: string,
  selection: unknown,
  isRetry: boolean,
): Promise<ChangeProposal> {
  insist(validChangeSelection(selection), "invalid");
  const scope = await takeChangeScope(services, workspaceId);
  const proposal = await readProposal(services, scope, selection.id);
  insist(proposal.connection === scope.connection, "scope-changed");
  const { revision, digest } = selection;
  insist(proposal.revision === revision && proposal.digest === digest, "conflict");
  const groups = selectedGroups(proposal, selection);
  if (isRetry) insist(mayRetry(proposal, groups, selection), "conflict");
  else {
    proposal.approval = approve(proposal, selection);
    // Nobody sees the group's own id, so an agent could have a service told by it what it has read.
    if (scope.store.hosted) for (const group of groups) group.batch = randomUUID();
  }

  async function save(): Promise<void> {
    proposal.updatedAt = Date.now();
    await writeChange(services, scope, "proposal", proposal);
  }

  services.applying.add(proposal.id);
  try {
    proposal.status = "applying";
    await save();
    await applyGroups({ records: services.records, scope, proposal, save }, groups);
    await save();
    return proposal;
  } finally {
    services.applying.delete(proposal.id);
  }
}

function selectedGroups({ groups }: ChangeProposal, selection: ChangeSelection): ChangeGroup[] {
  const selected = groups.filter(({ id }) => selection.groups.includes(id));
  const isComplete = selected.every(({ dependsOn }) =>
    dependsOn.every((id) => selection.groups.includes(id)),
  );
  insist(isComplete && selected.length === selection.groups.length, "dependencies");
  return selected;
}

function approve(
  proposal: ChangeProposal,
  { id, revision, digest, groups }: ChangeSelection,
): ChangeApproval {
  insist(proposal.status === "drafted" && !proposal.approval, "conflict");
  const { connection } = proposal;
  return { digest, groups, id, revision, at: Date.now(), actor: "local-desktop-user", connection };
}

/** A retry goes on with exactly what was approved. */
const mayRetry = (
  { approval, status }: ChangeProposal,
  groups: ChangeGroup[],
  selection: ChangeSelection,
): boolean =>
  isDeepStrictEqual(approval?.groups, selection.groups) &&
  ["unresolved", "partially-applied", "applying"].includes(status) &&
  groups.some((group) => group.status !== "applied");

async function applyGroups(run: ApplyRun, groups: ChangeGroup[]): Promise<void> {
  const open = groups.filter(({ status }) => status !== "applied");
  const steps = [checkGroup, applyGroup].flatMap((step) => open.map((group) => ({ step, group })));
  for (const { step, group } of steps) {
    try {
      await step(run, group);
    } catch (error) {
      return settleFailure(run, groups, group, error);
    }
  }
  run.proposal.status = groups.length === run.proposal.groups.length ? "applied" : "partially-applied";
}
