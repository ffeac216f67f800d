import { useAppStore } from "@renderer/store/app-store";
import { useStaleGuard } from "@renderer/util/use-stale-guard";
import { useEffect, useState } from "react";
import { availablePrompts, type PromptEntry, readPromptText } from "./saved-prompts";

interface PromptList {
  /** Null until the library has answered. */
  entries: PromptEntry[] | null;
  failed: boolean;
  busy: boolean;
}

const LOADING: PromptList = { entries: null, failed: false, busy: false };

async function loadPrompts(workspaceId: string | undefined): Promise<Omit<PromptList, "busy">> {
  try {
    const reply = await oruDesktop.content.library();
    return { entries: reply.ok ? availablePrompts(reply.value, workspaceId) : [], failed: !reply.ok };
  } catch {
    return { entries: [], failed: true };
  }
}

export function useSavedPrompts() {
  const workspaceId = useAppStore((state) => state.activeWorkspace?.id);
  const [list, setList] = useState(LOADING);
  /** Every close and workspace change voids the answers on their way. */
  const replies = useStaleGuard();

  useEffect(() => {
    const isNewest = replies.begin();
    setList(LOADING);
    void loadPrompts(workspaceId).then((loaded) => isNewest() && setList({ ...loaded, busy: false }));
  }, [workspaceId, replies]);

  async function insert(entry: PromptEntry) {
    if (list.busy) return;
    const isNewest = replies.begin();
    setList({ ...list, busy: true, failed: false });
    const text = await readPromptText(entry);
    if (!isNewest()) return;
    setList({ ...list, busy: false, failed: text === null });
    if (text !== null) useAppStore.getState().insertPrompt(text);
  }

  return { ...list, insert };
}
