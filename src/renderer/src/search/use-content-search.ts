import { useStaleGuard } from "@renderer/util/use-stale-guard";
import type { WorkspaceSearchResult } from "@shared/content/types";
import { useEffect, useState } from "react";

const TYPING_PAUSE_MS = 200;

export type ContentSearch = { state: "loading" | "failed" } | ({ state: "ready" } & WorkspaceSearchResult);

async function searchContent(workspaceId: string, query: string): Promise<ContentSearch> {
  try {
    const reply = await oruDesktop.content.searchWorkspace({ workspaceId, query });
    return reply.ok ? { state: "ready", ...reply.value } : { state: "failed" };
  } catch {
    return { state: "failed" };
  }
}

/** Searches again whenever the query or the workspace's content changes. An answer counts for its own request only. */
export function useContentSearch(workspaceId: string, query: string) {
  const [attempt, setAttempt] = useState(0);
  const [answer, setAnswer] = useState<{ key: string; search: ContentSearch }>();
  const guard = useStaleGuard();
  const key = JSON.stringify([workspaceId, query, attempt]);

  useEffect(() => {
    const isLatest = guard.begin();
    async function ask() {
      const search = await searchContent(workspaceId, query);
      if (isLatest()) setAnswer({ key, search });
    }
    const timer = setTimeout(ask, query ? TYPING_PAUSE_MS : 0);
    return () => clearTimeout(timer);
  }, [workspaceId, query, key, guard]);

  useEffect(() => {
    // An empty id stands for every workspace.
    const onChanged = (id: string) => (id === workspaceId || id === "") && setAttempt((count) => count + 1);
    const undos = [oruDesktop.content.onChanged(onChanged), oruDesktop.zol.onChanged(onChanged)];
    return () => {
      for (const undo of undos) undo();
    };
  }, [workspaceId]);

  const search: ContentSearch = answer?.key === key ? answer.search : { state: "loading" };
  return { search, retry: () => setAttempt(attempt + 1) };
}
