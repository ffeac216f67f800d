import { onRecordsChanged } from "@renderer/records/use-zol-read";
import { type LiveRead, useLiveRead } from "@renderer/util/use-live-read";
import type { CreationFlowState } from "@shared/records/pending-writes";
import { useState } from "react";

/** The drafts of a workspace, and what was submitted. */
export function useFlowState(workspaceId: string): LiveRead<CreationFlowState> {
  return useLiveRead({
    key: JSON.stringify(["flows", workspaceId]),
    read: () => oruDesktop.zol.flowState(workspaceId),
    subscribe: (listener) => onRecordsChanged([workspaceId], listener),
    keepsValue: () => true,
  });
}

/**
 * Names the connection that an open draft belongs to. One that is made anew has another name; a draft that is found
 * there goes on under it.
 */
export function useDraftScope(workspaceId: string, requestId: string, openedIn: string): string {
  const { value: state } = useFlowState(workspaceId);
  const [scope, setScope] = useState(openedIn);
  const isThere =
    state && [...state.drafts, ...state.pending].some(({ input }) => input.requestId === requestId);
  if (isThere && state.scope !== scope) setScope(state.scope);
  return scope;
}
