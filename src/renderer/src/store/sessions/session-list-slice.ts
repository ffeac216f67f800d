/*
 * Keeps the list of sessions that the host reports, topped up with the session on view. Changes
 * elsewhere go through a debounce timer, which ends in a refresh: it fetches the list, merges the
 * active session in and then settles the keys noted before the request. The timer handle lives in
 * the store's memory, the two flags that queue requests in the slice's closure.
 */
import { sessionIdFromPath } from "@shared/sessions/session-id";
import { sessionPreview } from "@shared/sessions/session-preview";
import type { SessionListEntry } from "@shared/sessions/types";
import type { AppState } from "../app-state";
import { takeBackUnlisted } from "../chat/owned-messages";
import { quietly } from "../quietly";
import type { Store } from "../store";

const SESSION_LIST_DEBOUNCE_MS = 250;

export interface SessionListSlice {
  sessionList: SessionListEntry[];

  /** One request at a time; calls made meanwhile queue one more. */
  refreshSessionList(): Promise<void>;
}

export const createSessionListSlice = (store: Store): SessionListSlice => {
  const { bridge, get, set, memory } = store;
  let inFlight = false;
  let queued = false;
  return {
    sessionList: [],

    async refreshSessionList() {
      // Reset by the call that starts a request and set by one that arrives during it, so three
      // calls during one request lead to one more, not three.
      queued = inFlight;
      if (inFlight) return;
      inFlight = true;
      // Taken before the request, so that a key added while it runs is not judged by a list that
      // may be older.
      const returned = [...memory.returned.keys()];
      const listed = await quietly(bridge.session.list());
      // The state is read after the reply, so the added row is that of the session on view by
      // then.
      if (listed) set({ sessionList: withActiveSession(listed, get()) });
      if (listed) takeBackUnlisted(store, returned);
      inFlight = false;
      if (queued) void get().refreshSessionList();
    },
  };
};

/** A burst of changes costs one request. */
export function scheduleSessionListRefresh({ get, memory }: Store): void {
  // Each call restarts the wait: calls at 0, 100 and 200 ms lead to one refresh at 450 ms.
  clearTimeout(memory.sessionListRefreshTimer);
  memory.sessionListRefreshTimer = setTimeout(() => get().refreshSessionList(), SESSION_LIST_DEBOUNCE_MS);
}

export function isActiveSessionListed({ sessionState, sessionList }: AppState): boolean {
  return sessionList.some(({ path }) => path === sessionState?.sessionFile);
}

/** The host lists a new session only once its file has content, which may be long after the first prompt. */
function withActiveSession(listed: SessionListEntry[], state: AppState): SessionListEntry[] {
  const own = activeSessionRow(state);
  if (!own || listed.some(({ path, sessionId }) => path === own.path || sessionId === own.sessionId))
    return listed;
  return [own, ...listed];
}

function activeSessionRow({
  sessionState,
  messages,
  activeWorkspace,
  oruEngine,
}: AppState): SessionListEntry | undefined {
  const firstPrompt = messages.find(({ role }) => role === "user");
  const messageCount = sessionState?.messageCount ?? 0;
  // A count of 0 still gives a row once the chat holds a user message. A count of 3 gives one even
  // without such a message, with a null preview.
  if (!sessionState?.sessionFile || (messageCount === 0 && !firstPrompt)) return undefined;
  return {
    path: sessionState.sessionFile,
    name: sessionState.sessionName ?? null,
    preview: firstPrompt ? sessionPreview(firstPrompt.content) : null,
    sessionId: sessionIdFromPath(sessionState.sessionFile),
    oruSessionId: sessionState.sessionId,
    engine: oruEngine,
    contentState: "non-empty",
    lastModified: Date.now(),
    messageCount,
    projectPath: activeWorkspace?.path ?? "",
    projectName: activeWorkspace?.name ?? "",
  };
}
