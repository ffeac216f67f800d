import { hostedIdentity } from "@shared/hosted/hosted-identity";
import type { Unsubscribe } from "@shared/util/emitter";
import { createStaleGuard } from "@shared/util/stale-guard";
import { createStore } from "zustand/vanilla";

interface GateState {
  /** The workspace that may show the user's topics, and whose they are. */
  admitted: { workspaceId: string; owner: string } | null;
  /** A connection has changed. Only opening the view again asks anew. */
  isShut: boolean;
}

/** Topics are shown only in the user's own hosted workspace, while it is connected. */
export function createGate() {
  const store = createStore<GateState>(() => ({ admitted: null, isShut: false }));
  const status = createStaleGuard();

  async function ask(workspaceId: string | undefined): Promise<void> {
    const isNewest = status.begin();
    store.setState({ admitted: null });
    if (!workspaceId) return;
    const reply = await oruDesktop.hosted.status(workspaceId).catch(() => null);
    if (!isNewest() || !reply?.ok || !reply.value) return;
    const { binding, availability } = reply.value;
    if (binding.visibility === "personal" && availability === "connected")
      store.setState({ admitted: { workspaceId, owner: hostedIdentity(binding) } });
  }

  function watch(): Unsubscribe {
    const unsubscribe = oruDesktop.hosted.onChanged(() => store.setState({ admitted: null, isShut: true }));
    return () => {
      unsubscribe();
      status.drop();
    };
  }

  return { store, ask, watch };
}

export type Gate = ReturnType<typeof createGate>;
