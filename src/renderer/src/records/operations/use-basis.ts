import type { OperationReadInput, OperationState } from "@shared/records/zol-operations";
import { useState } from "react";
import { changedNames } from "./changed-names";

/**
 * Goes over to what somebody else has changed since a form was opened, so that the typed values can be saved on that.
 * Answers the names of what changed, or null when nothing did: the refusal then had another reason.
 */
export type Renew = () => Promise<string[] | null>;

/** The latest state in place of one that is out of date, with the names of what differs; null when nothing does. */
export async function latestState<State extends OperationState>(workspaceId: string, basis: State) {
  const { kind, reference } = basis;
  const reply = await oruDesktop.zol.operationRead(workspaceId, { kind, reference } as OperationReadInput);
  // The next try meets the same refusal, and reads again.
  if (!reply.ok || reply.value.kind !== kind) return { state: basis, names: [] };
  const { revision, modelDigest } = reply.value;
  if (revision === basis.revision && modelDigest === basis.modelDigest) return null;
  return { state: reply.value as OperationState as State, names: changedNames(basis, reply.value) };
}

/** The state that a form was opened on, and writes against, whatever is read meanwhile. */
export function useBasis<State extends OperationState>(
  workspaceId: string,
  opened: State,
  /** Called before the form stands on the new state. */
  onRenew?: (before: State, after: State) => void,
): [State, Renew] {
  const [basis, setBasis] = useState(opened);

  async function renew() {
    const latest = await latestState(workspaceId, basis);
    if (!latest) return null;
    onRenew?.(basis, latest.state);
    setBasis(latest.state);
    return latest.names;
  }

  return [basis, renew];
}

/** A view that reads on may know a newer state than the one that its form was opened on. */
export const newerState = <State extends OperationState>(one: State, other: State): State =>
  BigInt(other.revision) > BigInt(one.revision) ? other : one;
