import { useAppStore } from "@renderer/store/app-store";
import { formatIpcError } from "@renderer/util/ipc-error";
import { useStaleGuard } from "@renderer/util/use-stale-guard";
import { runKey } from "@shared/workflows/run-scope";
import { isTerminalRun } from "@shared/workflows/workflow-control";
import type { WorkflowRunDetail, WorkflowRunSummary } from "@shared/workflows/workflow-run";
import { useCallback, useEffect, useEffectEvent, useState } from "react";

const REFRESH_INTERVAL_MS = 900;

/** Where the user is in the navigator. Without a detail that is the list. */
interface Place {
  loading?: boolean;
  /** Why the run that was chosen could not be opened. */
  failure?: string;
  detail?: WorkflowRunDetail;
  agentId?: number;
}

/** A finished run can be resumed, which the list is the first to know. */
function mayHaveChanged(detail: WorkflowRunDetail): boolean {
  if (!isTerminalRun(detail.status)) return true;
  const listed = useAppStore.getState().workflowRuns.find((run) => runKey(run) === runKey(detail));
  return listed !== undefined && listed.updatedAt !== detail.updatedAt;
}

/** A reply for a run that the user has left changes nothing. */
function withFresh(place: Place, detail: WorkflowRunDetail): Place {
  if (!place.detail || runKey(place.detail) !== runKey(detail)) return place;
  return { detail, agentId: detail.agents.find(({ id }) => id === place.agentId)?.id };
}

/** The run and the step that are open, kept fresh together with the list for as long as the hook lives. */
export function useOpenRun() {
  const [place, setPlace] = useState<Place>({});
  const { detail, agentId } = place;

  const loadRun = useCallback(async ({ workspaceId, runId }: WorkflowRunSummary) => {
    const waiting: Place = { loading: true };
    setPlace(waiting);
    const loaded = await oruDesktop.workflows.getRun(workspaceId, runId).then(
      (reply): Place => ({ detail: reply }),
      (error): Place => ({ failure: formatIpcError(error) }),
    );
    setPlace((now) => (now === waiting ? loaded : now));
  }, []);

  async function refreshDetail() {
    if (!detail || !mayHaveChanged(detail)) return;
    const fresh = await oruDesktop.workflows.getRun(detail.workspaceId, detail.runId).catch(() => null);
    if (fresh) setPlace((now) => withFresh(now, fresh));
  }

  const refreshShown = useEffectEvent(refreshDetail);
  const guard = useStaleGuard();
  useEffect(() => {
    const isLatest = guard.begin();
    async function tick() {
      await useAppStore.getState().refreshWorkflowRuns();
      if (isLatest()) await refreshShown();
    }
    void tick();
    const timer = setInterval(tick, REFRESH_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [guard]);

  return {
    ...place,
    agent: detail?.agents.find(({ id }) => id === agentId),
    loadRun,
    refreshDetail,
    showList: () => setPlace({}),
    selectAgent: (id: number | undefined) => setPlace((now) => ({ ...now, agentId: id })),
  };
}
