/*
 * Forks or clones the session on view and holds its fork points and lineage. Both kinds of
 * branching share one path: confirm, send, then reload the chat, with a check after each wait that
 * the same chat is still on view. The two lists are read quietly, and a stale guard drops
 * overtaken answers.
 */
import type { ResponseTo } from "@shared/engine/rpc";
import { type ForkPoint, normalizeForkMessages } from "@shared/sessions/fork-point";
import { buildLineageTree, type LineageNode } from "@shared/sessions/session-lineage";
import { createStaleGuard } from "@shared/util/stale-guard";
import { idleTurnState } from "../chat/turn-state";
import { watchChat } from "../overtaken";
import { quietly } from "../quietly";
import type { Store } from "../store";

/** Forks and clones of the session on view. */
export interface BranchSlice {
  forkMessages: ForkPoint[];
  lineage: LineageNode[];

  loadForkMessages(): Promise<void>;
  /** True when a fork was made. Rejects when the call fails. */
  forkFrom(entryId: string): Promise<boolean>;
  /** Rejects when the call fails. */
  cloneBranch(): Promise<void>;
  /** The name reaches the store through the engine's event. */
  setSessionName(name: string, runtimeId?: string): Promise<void>;
  loadLineage(): Promise<void>;
}

export const createBranchSlice = (store: Store): BranchSlice => {
  const { bridge, get, set } = store;
  const forkPointsGuard = createStaleGuard();
  const lineageGuard = createStaleGuard();

  async function branch(change: "fork" | "clone", send: () => Promise<ResponseTo<"fork">>) {
    // Taken before the question is put, because the user may change chats while it is open; the
    // branch would then be made from the wrong session.
    const isCurrent = watchChat(store);
    if (!(await get().confirmSessionChange(change)) || !isCurrent()) return false;
    const reply = await get().inShownWorkspace(send);
    if (!reply?.success) return false;
    // A reply can succeed and still be cancelled. Only an explicit true counts as that, so a reply
    // without data is a made branch.
    const branched = reply.data?.cancelled !== true;
    // The branch exists even though the user has moved on, so the outcome is still reported, but
    // the chat now on view is left alone.
    if (!isCurrent()) return branched;
    // Branching stops a running turn, with or without its closing events.
    if (branched) set(idleTurnState());
    await get().reloadActiveSession();
    return branched;
  }

  return {
    forkMessages: [],
    lineage: [],

    async loadForkMessages() {
      const isLatest = forkPointsGuard.begin();
      const reply = await quietly(bridge.session.getForkMessages());
      if (isLatest()) set({ forkMessages: normalizeForkMessages(reply) });
    },

    forkFrom: (entryId) => branch("fork", () => bridge.session.fork(entryId)),

    async cloneBranch() {
      await branch("clone", () => bridge.session.clone());
    },

    async setSessionName(name, runtimeId) {
      await quietly(get().inShownWorkspace(() => bridge.session.setName(name, runtimeId)));
    },

    async loadLineage() {
      const isLatest = lineageGuard.begin();
      const records = await quietly(bridge.session.getLineage());
      // A failed read doesn't keep the old lineage: it is rebuilt from no records.
      if (isLatest()) set({ lineage: buildLineageTree(records ?? []) });
    },
  };
};
