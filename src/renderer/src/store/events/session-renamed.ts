import type { EventOfType } from "@shared/engine/events";
import { stringOf } from "@shared/util/loose";
import type { Store } from "../store";

type SessionRenamed = EventOfType<"session_info_changed" | "session_info_update">;

export function onSessionRenamed({ get, set }: Store, event: SessionRenamed): void {
  const { sessionState, sessionList } = get();
  if (!sessionState) return;
  const name = stringOf(event.name ?? event.title)?.trim() || null;
  set({
    sessionState: {
      ...sessionState,
      sessionName: name,
      sessionId: stringOf(event.sessionId) ?? sessionState.sessionId,
    },
    sessionList: sessionList.map((row) => (row.path === sessionState.sessionFile ? { ...row, name } : row)),
  });
}
