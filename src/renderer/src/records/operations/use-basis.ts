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
  const { revision, modelDigest = basis.modelDigest } = reply.value;
  if (revision === basis.revision && modelDigest === basis.modelDigest) return null;
  const state = { ...reply.value, modelDigest } as OperationState as State;
  return { state, names: changedNames(basis, reply.value) };
}

interface BasisOptions<State> {
  /** What the form is made from, until it goes over to a newer state; unless given, what the state was read under. */
  model?: Pick<OperationState, "modelDigest">;
  /** Called before the form stands on the new state. */
  onRenew?(before: State, after: State): void;
}

/** The state that a form was opened on, and writes against, whatever is read meanwhile. */
export function useBasis<State extends OperationState>(
  workspaceId: string,
  opened: State,
  { model, onRenew }: BasisOptions<State> = {},
): [State, Renew] {
  const [first] = useState(opened);
  const [renewed, setRenewed] = useState<State | null>(null);
  // Model and state are read apart from each other, so either may be the newer one.
  const basis: State = renewed ?? { ...first, modelDigest: (model ?? first).modelDigest };

  async function renew() {
    const latest = await latestState(workspaceId, basis);
    if (!latest) return null;
    onRenew?.(basis, latest.state);
    setRenewed(latest.state);
    return latest.names;
  }

  return [basis, renew];
}

/** A view that reads on may know a newer state than the one that its form was opened on. */
export const newerState = <State extends OperationState>(one: State, other: State): State =>
  BigInt(other.revision) > BigInt(one.revision) ? other : one;
