import { formatIpcError } from "@renderer/util/ipc-error";
import type { GitFileStatusMap } from "@shared/files/types";
import type { GitConveyorStatus } from "@shared/git/types";
import { createStaleGuard } from "@shared/util/stale-guard";
import { useCallback, useEffect, useEffectEvent, useReducer, useRef, useState } from "react";
import { type Checkout, isActiveCheckout, withGitOperation } from "../git-operation";
import { pollGitStatus, subscribeWorktreeRefresh } from "../worktree-refresh";
import type { Feedback } from "./conveyor-operations";
import { gitStatusErrorReducer } from "./conveyor-rules";

const GIT_CONVEYOR_NOTICE_TIMEOUT_MS = { success: 5000, error: 10_000 };

type OperationKind = "commit" | "commitPush" | "push" | "pr";

interface GitState {
  status: GitConveyorStatus | null;
  gitFiles: GitFileStatusMap;
  /** The first read has ended, well or not. */
  settled: boolean;
}

function useGitState(checkout: Checkout, watchDisk: boolean) {
  const [guard] = useState(createStaleGuard);
  const [state, setState] = useState<GitState>({ status: null, gitFiles: {}, settled: false });
  const [statusError, reportStatus] = useReducer(gitStatusErrorReducer, null);

  const refresh = useCallback(async () => {
    const isLatest = guard.begin();
    const isCurrent = () => isLatest() && isActiveCheckout(checkout);
    try {
      const [status, gitFiles] = await Promise.all([
        oruDesktop.git.status(),
        oruDesktop.files.getGitStatus(),
      ]);
      if (!isCurrent()) return;
      setState({ status, gitFiles, settled: true });
      reportStatus({ type: "recovered" });
    } catch (error) {
      if (!isCurrent()) return;
      setState({ status: null, gitFiles: {}, settled: true });
      reportStatus({ type: "failed", message: formatIpcError(error) });
    }
  }, [guard, checkout]);

  useEffect(() => {
    const stopPolling = pollGitStatus(refresh);
    return () => {
      stopPolling();
      guard.begin();
    };
  }, [guard, refresh]);

  useEffect(() => subscribeWorktreeRefresh(refresh, watchDisk), [refresh, watchDisk]);

  return { ...state, statusError, reportStatus, refresh };
}

/** Calls `dismiss` once the same notice has stood for its time. */
function useNoticeTimeout(kind: "success" | "error", notice: unknown, dismiss: () => void): void {
  const onTimeout = useEffectEvent(dismiss);
  useEffect(() => {
    if (!notice) return;
    const timer = setTimeout(() => onTimeout(), GIT_CONVEYOR_NOTICE_TIMEOUT_MS[kind]);
    return () => clearTimeout(timer);
  }, [kind, notice]);
}

/** The git state of one checkout, the operation that runs on it, and how the last one ended. */
export function useConveyor(checkout: Checkout, watchDisk: boolean, onChanged: () => void) {
  const { statusError, reportStatus, refresh, ...state } = useGitState(checkout, watchDisk);
  const [busy, setBusy] = useState<OperationKind | null>(null);
  const running = useRef(false);
  const [operationError, setError] = useState<string | null>(null);
  const [feedback, setFeedback] = useState<Feedback | null>(null);
  const error = operationError ?? (statusError?.dismissed ? null : statusError?.message);

  function clearNotices(statusAction: "dismiss" | "recovered") {
    setError(null);
    setFeedback(null);
    reportStatus({ type: statusAction });
  }
  const dismiss = () => (error ? clearNotices("dismiss") : setFeedback(null));

  useNoticeTimeout("error", error, dismiss);
  useNoticeTimeout("success", feedback?.link ? null : feedback, () => setFeedback(null));

  async function run(kind: OperationKind, action: () => Promise<Feedback | null>): Promise<void> {
    if (running.current) return;
    running.current = true;
    setBusy(kind);
    clearNotices("recovered");
    await withGitOperation(action).then(setFeedback, (failure) => setError(formatIpcError(failure)));
    await refresh();
    running.current = false;
    setBusy(null);
    onChanged();
  }

  return { ...state, checkout, busy, error, feedback, setError, dismiss, run };
}

export type Conveyor = ReturnType<typeof useConveyor>;
