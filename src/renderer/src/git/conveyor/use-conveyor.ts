import { useAppStore } from "@renderer/store/app-store";
import { type Checkout, isActiveCheckout, withGitOperation } from "@renderer/store/workspaces/git-operation";
import { formatIpcError } from "@renderer/util/ipc-error";
import type { GitFileStatusMap } from "@shared/files/types";
import type { GitConveyorStatus } from "@shared/git/types";
import { t } from "@shared/i18n/translate";
import { createStaleGuard } from "@shared/util/stale-guard";
import { useCallback, useEffect, useReducer, useRef, useState } from "react";
import { create } from "zustand";
import { pollGitStatus, subscribeWorktreeRefresh } from "../worktree-refresh";
import type { Feedback } from "./conveyor-operations";
import { gitStatusErrorReducer } from "./conveyor-rules";

const FEEDBACK_TIMEOUT_MS = 5000;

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

/** By folder: why the last operation failed. The view may be closed, or another one open, by the time a hook refuses. */
const useFailures = create<Record<string, string | null>>(() => ({}));

/** The folders whose bar is on the screen, and with it why their last operation failed. */
const shownPlaces = new Set<string>();

/** For whoever has gone elsewhere: the conversation on view, which may be another project's. */
function tellInChat({ workspaceId }: Checkout, detail: string): void {
  const { activeWorkspace, workspaces, addNotice } = useAppStore.getState();
  const project = workspaces.find(({ id }) => id === workspaceId && id !== activeWorkspace?.id)?.name;
  addNotice(project ? t("conveyor.errors.inProject", { project, detail }) : detail);
}

/** The git state of one checkout, the operation that runs on it, and how the last one ended. */
export function useConveyor(checkout: Checkout, watchDisk: boolean, onChanged: () => void) {
  const { statusError, reportStatus, refresh, ...state } = useGitState(checkout, watchDisk);
  const [busy, setBusy] = useState<OperationKind | null>(null);
  const running = useRef(false);
  const place = checkout.root ?? "";
  const operationError = useFailures((failures) => failures[place]);
  const [feedback, setFeedback] = useState<Feedback | null>(null);
  const error = operationError ?? (statusError?.dismissed ? null : statusError?.message);

  const setError = (message: string | null) => useFailures.setState({ [place]: message });

  function clearNotices(statusAction: "dismiss" | "recovered") {
    setError(null);
    setFeedback(null);
    reportStatus({ type: statusAction });
  }
  const dismiss = () => (error ? clearNotices("dismiss") : setFeedback(null));

  useEffect(() => {
    if (!watchDisk) return;
    shownPlaces.add(place);
    return () => void shownPlaces.delete(place);
  }, [watchDisk, place]);

  // An error stays until it is dismissed: the user may well be away while a hook runs.
  useEffect(() => {
    if (!feedback || feedback.link) return;
    const timer = setTimeout(setFeedback, FEEDBACK_TIMEOUT_MS, null);
    return () => clearTimeout(timer);
  }, [feedback]);

  async function run(kind: OperationKind, action: () => Promise<Feedback | null>): Promise<void> {
    if (running.current) return;
    running.current = true;
    setBusy(kind);
    clearNotices("recovered");
    await withGitOperation(action).then(setFeedback, (failure) => {
      const message = formatIpcError(failure);
      setError(message);
      if (!shownPlaces.has(place)) tellInChat(checkout, message);
    });
    await refresh();
    running.current = false;
    setBusy(null);
    onChanged();
  }

  return { ...state, checkout, busy, error, feedback, setError, dismiss, run };
}

export type Conveyor = ReturnType<typeof useConveyor>;
