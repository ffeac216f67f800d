/*
 * Reads, lists and refuses the stored proposals of a scope. What is read is matched with the scope
 * and then put right for the caller: an interrupted apply is shown as unresolved, and
 * withoutContinued goes over the result with the other proposals at hand. Reading stores none of
 * this; only discardProposal writes. The applying set, shared through the services, tells a
 * running apply from one that broke off.
 */
import { type ChangeProposal, validChangeRefusal } from "@shared/changes/change-proposals";
import { isUntried, remainingGroups } from "@shared/changes/remaining-groups";
import { insist } from "./change-error";
import { listChanges, readChange, writeChange } from "./change-files";
import { type ChangeScope, type ChangeServices, takeChangeScope } from "./change-scope";
import { withoutContinued } from "./continued-groups";

export interface ProposalServices extends ChangeServices {
  /** The ids of the proposals that are being applied at this moment. */
  applying: Set<string>;
}

/**
 * Leaves the connection out, so a proposal stays readable under another one; revertProposal
 * compares it by itself.
 */
const belongsTo = (scope: ChangeScope, proposal: ChangeProposal): boolean =>
  proposal.workspaceId === scope.workspaceId &&
  proposal.contentAuthority === scope.contentAuthority &&
  proposal.contentRoot === scope.contentRoot;

/** An apply that died with its host left "applying" behind; what came of it is open. */
function recovered(proposal: ChangeProposal, applying: Set<string>): ChangeProposal {
  // An apply needs its id in the set for as long as "applying" is stored, or readers take it for
  // dead. Groups that are applied, applying and drafted come out as applied, unresolved and
  // drafted.
  if (proposal.status !== "applying" || applying.has(proposal.id)) return proposal;
  const groups = proposal.groups.map((group) =>
    group.status === "applying" ? { ...group, status: "unresolved" as const } : group,
  );
  return { ...proposal, status: "unresolved", groups };
}

async function storedProposals(scope: ChangeScope): Promise<ChangeProposal[]> {
  const proposals = (await listChanges(scope, "proposal")) as ChangeProposal[];
  return proposals.filter((proposal) => belongsTo(scope, proposal));
}

export async function readProposal(
  { applying }: ProposalServices,
  scope: ChangeScope,
  id: unknown,
): Promise<ChangeProposal> {
  const stored = (await readChange(scope, "proposal", id)) as ChangeProposal;
  insist(belongsTo(scope, stored), "scope-changed");
  const proposal = recovered(stored, applying);
  // With no groups left, the other proposals need not be read.
  if (remainingGroups(proposal).length === 0) return proposal;
  return withoutContinued(proposal, await storedProposals(scope));
}

export async function readProposalOf(
  services: ProposalServices,
  workspaceId: string,
  id: unknown,
): Promise<ChangeProposal> {
  return readProposal(services, await takeChangeScope(services, workspaceId), id);
}

/** Newest first. */
export async function listProposals(
  services: ProposalServices,
  workspaceId: string,
): Promise<ChangeProposal[]> {
  const scope = await takeChangeScope(services, workspaceId);
  const proposals = await storedProposals(scope);
  return proposals
    .map((proposal) => withoutContinued(recovered(proposal, services.applying), proposals))
    .sort((left, right) => right.updatedAt - left.updatedAt);
}

export async function discardProposal(
  services: ProposalServices,
  workspaceId: string,
  input: unknown,
): Promise<ChangeProposal> {
  insist(validChangeRefusal(input), "invalid");
  const scope = await takeChangeScope(services, workspaceId);
  const proposal = await readProposal(services, scope, input.id);
  const { approval, ...unapproved } = proposal;
  const isUntouched = !approval && proposal.groups.every(({ receipt }) => !receipt);
  insist(proposal.revision === input.revision && (isUntouched || isUntried(proposal)), "conflict");
  const status = input.requestChanges === true ? "changes-requested" : "discarded";
  // The refused proposal is written without its approval. Its revision stays the same, so the
  // caller can redraft it with the number it already has.
  const refused: ChangeProposal = { ...unapproved, status, updatedAt: Date.now() };
  await writeChange(services, scope, "proposal", refused);
  return refused;
}
