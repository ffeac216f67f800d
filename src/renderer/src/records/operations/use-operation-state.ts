import type { LiveRead } from "@renderer/util/use-live-read";
import { zolIdentity } from "@shared/content/workspace-references";
import type { OperationReadInput, OperationState } from "@shared/records/zol-operations";
import { useEffect, useEffectEvent, useState } from "react";
import { useZolRead } from "../use-zol-read";
import { onAnswered } from "./send-operation";

type StateOf<Target extends OperationReadInput> = Extract<OperationState, { kind: Target["kind"] }>;

const identityOf = ({ kind, reference }: OperationReadInput) =>
  `${kind} ${reference && zolIdentity(reference)}`;

/**
 * One state of the hosted records, kept current. From a write until the next read it is what the write has answered, so
 * that a form that is opened at once is built on the user's own change. `key` is as for `useZolRead`.
 */
export function useOperationState<Target extends OperationReadInput>(
  workspaceId: string,
  key: string,
  target: Target,
): LiveRead<StateOf<Target>> {
  const read = useZolRead(workspaceId, key, () => oruDesktop.zol.operationRead(workspaceId, target));
  const { value } = read;
  const [answer, setAnswer] = useState<{ after: OperationState; state: OperationState } | null>(null);
  const take = useEffectEvent((id: string, state: OperationState) => {
    if (value && id === workspaceId && identityOf(state) === identityOf(target))
      setAnswer({ after: value, state });
  });
  useEffect(() => onAnswered((id, reply) => reply.ok && take(id, reply.value)), []);

  const state = answer?.after === value ? answer?.state : value;
  return { ...read, value: state?.kind === target.kind ? (state as StateOf<Target>) : null };
}
