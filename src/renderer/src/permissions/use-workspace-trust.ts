/*
 * Asks the host whether the workspace is trusted and lets a view grant that trust. The question is
 * put when the view comes into sight and again after a grant, so the state shown is the host's
 * answer and not an assumption that the grant worked.
 */
import { useAppStore } from "@renderer/store/app-store";
import { formatIpcError } from "@renderer/util/ipc-error";
import { createStaleGuard } from "@shared/util/stale-guard";
import { useCallback, useEffect, useState } from "react";

/**
 * "asking" lasts until the first answer; later questions leave the old state up. "unknown" means
 * that the status could not be read.
 */
type Trust = "asking" | "unknown" | "trusted" | "untrusted";

/** Whether the user trusts the workspace. Trust can be given and taken elsewhere, while the asking view is hidden. */
export function useWorkspaceTrust(isInSight: boolean) {
  const [trust, setTrust] = useState<Trust>("asking");
  const [busy, setBusy] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);
  const [guard] = useState(createStaleGuard);

  const ask = useCallback(async () => {
    const isLatest = guard.begin();
    const status = await oruDesktop.permissionRules.workspaceStatus().catch(() => null);
    if (isLatest()) setTrust(status ? (status.trusted ? "trusted" : "untrusted") : "unknown");
  }, [guard]);

  useEffect(() => {
    if (isInSight) void ask();
  }, [isInSight, ask]);

  async function grant() {
    if (busy) return;
    setBusy(true);
    setFailure(null);
    await useAppStore
      .getState()
      .inShownWorkspace(() => oruDesktop.permissionRules.setWorkspaceTrust(true))
      .catch((error) => setFailure(formatIpcError(error)));
    // Asked before `busy` ends, and after a failed grant too.
    await ask();
    setBusy(false);
  }

  return { trust, busy, failure, grant };
}
