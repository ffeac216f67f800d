/*
 * Passes requests about a conversation to its engine and hides where Quon differs: it forks by
 * another command, can't clone, and has its fork points and stopped answers read from the session
 * file. Reads that a view may make at any time answer null without a running engine, while
 * commands go through getActiveOru or the tab named by a runtime id. Fork and clone refresh the
 * owning tab before they reply.
 */
import type { OruRpcManager } from "@main/engine/oru-rpc-manager";
import { readForkPointsCached } from "@main/sessions/quon-fork-points";
import { withStoppedAnswers } from "@main/sessions/quon-stopped-answers";
import { trimGetMessagesResponse } from "@main/sessions/trim-messages";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import { t } from "@shared/i18n/translate";
import { normalizeForkMessages } from "@shared/sessions/fork-point";

const isQuon = (oru: OruRpcManager) => oru.getEngineKind() === "quon";

/** The commands for the conversation on view, with the differences between the engines evened out. */
export function registerConversationHandlers({
  handle,
  getActiveOru,
  workspaceManager,
}: WorkspaceContext): void {
  // For reads only: null stands for an engine that is absent or not running, so callers needn't
  // catch anything.
  function runningOru() {
    const oru = workspaceManager.getActiveOruManager();
    return oru?.getStatus().status === "running" ? oru : null;
  }

  // An id addresses that tab even when another is on view.
  const engineOf = (runtimeId: string | undefined) =>
    runtimeId === undefined ? getActiveOru() : workspaceManager.tabs.require(runtimeId).engine;

  /** After a fork or a clone the engine writes to another file, which its tab has to learn. */
  const followEngine = (oru: OruRpcManager) => workspaceManager.tabs.ownerOfEngine(oru)?.refresh();
  const sessionPathOf = (oru: OruRpcManager) => workspaceManager.tabs.ownerOfEngine(oru)?.sessionPath;

  handle("session:fork", async (entryId, runtimeId) => {
    const oru = engineOf(runtimeId);
    const response = await oru.sendCommand({ type: isQuon(oru) ? "branch" : "fork", entryId });
    // Awaited before replying, so a caller that asks for the tab's path next gets the refreshed
    // one.
    await followEngine(oru);
    return response;
  });

  handle("session:clone", async () => {
    const oru = getActiveOru();
    // Answered as a failed response instead of a throw, the shape a refusing engine would give.
    if (isQuon(oru)) return { success: false, error: t("errors.session.quonNoClone") };
    const response = await oru.sendCommand({ type: "clone" });
    await followEngine(oru);
    return response;
  });

  handle("session:get-messages", async () => {
    const oru = runningOru();
    if (!oru) return null;
    const response = await oru.sendCommand({ type: "get_messages" });
    // Falsy for other engines and for a tab without a file; the response is then trimmed without
    // stopped answers.
    const sessionPath = isQuon(oru) && sessionPathOf(oru);
    return trimGetMessagesResponse(sessionPath ? await withStoppedAnswers(response, sessionPath) : response);
  });

  handle("session:get-fork-messages", async () => {
    const oru = getActiveOru();
    if (!isQuon(oru))
      return normalizeForkMessages((await oru.sendCommand({ type: "get_fork_messages" })).data?.messages);
    const sessionPath = sessionPathOf(oru);
    // Without a session file there is nothing to fork from, hence the empty list.
    return sessionPath ? readForkPointsCached(sessionPath) : [];
  });

  handle("session:get-state", () => runningOru()?.sendCommand({ type: "get_state" }) ?? null);
  handle("session:get-stats", () => runningOru()?.sendCommand({ type: "get_session_stats" }) ?? null);
  handle(
    "session:get-streaming-text",
    () => workspaceManager.getActiveOruManager()?.getStreamingText() ?? null,
  );
  handle("session:set-name", (name, runtimeId) =>
    engineOf(runtimeId).sendCommand({ type: "set_session_name", name }),
  );
  handle("session:export-html", (outputPath) =>
    getActiveOru().sendCommand({ type: "export_html", outputPath }),
  );
  // Empty instructions are sent as undefined.
  handle("session:compact", (instructions) =>
    getActiveOru().sendCommand({ type: "compact", customInstructions: instructions || undefined }),
  );
}
