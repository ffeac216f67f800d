/*
 * Loads a workspace's record model and reads it again every minute, on change events, on focus, on
 * coming online and when the window becomes visible. The watcher passes what it learns to the
 * hook, which files it under the workspace id, so a model is never shown for another workspace.
 */
import type { ZolModel } from "@shared/records/zol-model";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { useEffect, useState } from "react";

const RELOAD_INTERVAL_MS = 60_000;

export function readZolModel(workspaceId: string): Promise<IpcResult<ZolModel>> {
  // A rejected call counts as being offline, so callers get a result and need no catch.
  return oruDesktop.zol.model(workspaceId).catch(() => ({ ok: false, error: "offline" }));
}

/** Reports the model whenever it is read anew, or lost. Being offline keeps the last one. */
function watchZolModel(workspaceId: string, report: (model: ZolModel | undefined) => void): () => void {
  const listening = new AbortController();
  let latestLoad = 0;

  async function load() {
    // The timer goes on while the window is hidden, but reads nothing; `visibilitychange` makes up
    // for it.
    if (document.hidden) return;
    const thisLoad = ++latestLoad;
    const reply = await readZolModel(workspaceId);
    if (thisLoad !== latestLoad || listening.signal.aborted) return;
    if (reply.ok) report(reply.value);
    else if (reply.error !== "offline") report(undefined);
  }

  const unsubscribe = oruDesktop.zol.onChanged((changedId, reason) => {
    if (changedId !== workspaceId) return;
    // The held model is dropped before the new read answers. In a hidden window that read is
    // skipped, and the model stays undefined until a later trigger.
    if (reason !== "content") report(undefined);
    void load();
  });
  const timer = setInterval(load, RELOAD_INTERVAL_MS);
  for (const name of ["focus", "online", "visibilitychange"]) {
    window.addEventListener(name, load, { signal: listening.signal });
  }
  void load();

  return () => {
    unsubscribe();
    clearInterval(timer);
    listening.abort();
  };
}

/** The workspace's record model; a workspace without a record service has none. */
export function useZolModel(workspaceId: string): { value: ZolModel | undefined } {
  const [held, setHeld] = useState<{ workspaceId: string; model: ZolModel | undefined }>();
  useEffect(() => watchZolModel(workspaceId, (model) => setHeld({ workspaceId, model })), [workspaceId]);
  return { value: held?.workspaceId === workspaceId ? held.model : undefined };
}
