/*
 * Answers requests about the engine's life (start, restart, stop, status) and the messages and
 * commands sent to it. Handlers look up their workspace, tab or engine when called, not when
 * registered. Prompts, steers and follow-ups share one path: converse picks the tab, the tab runs
 * the callback, and the command's type is fitted there to the run it meets.
 * sendConversationCommand then records the hint before the command leaves and takes it back when
 * that fails.
 */
import { detectOruInstallations } from "@main/engine/lookup/installations";
import { getConfiguredEngineKind } from "@main/engine/lookup/oru-cli";
import { requireActiveWorkspace, settleConfiguredEngine } from "@main/workspaces/active-engine";
import type { SessionRuntime } from "@main/workspaces/runtimes/session-runtime";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import { validConversationSurface } from "@shared/content/workspace-conversation";
import { STOPPED_STATUS } from "@shared/engine/oru-status";
import type { ConversationCommand } from "@shared/engine/rpc";
import type { HandedMessage } from "@shared/engine/sent-message";
import { t } from "@shared/i18n/translate";

function registerLifecycle({ handle, workspaceManager }: WorkspaceContext): void {
  const { tabs } = workspaceManager;

  handle("oru:start", async (given) => {
    const { id, path } = requireActiveWorkspace(workspaceManager);
    // The request is spread first, so the active workspace's path replaces any cwd that it
    // carries.
    const request = { ...given, cwd: path, withDefaults: true, withResumePreference: true };
    return (await tabs.startOruForWorkspace(id, request)).engine.getStatus();
  });

  handle("oru:restart", async (given, concernsAll) => {
    const { id } = requireActiveWorkspace(workspaceManager);
    // After a change of the models there may be none of that name.
    const request = { ...given, modelIsDefault: true as const, withResumePreference: true };
    const tab = tabs.activeIn(id);
    // The other tabs aren't restarted here but marked to renew before their next message; this
    // workspace's active tab is left out because it restarts below.
    for (const other of tabs.all) if (concernsAll && other !== tab) other.renewBeforeNextMessage();
    // With no tab in the workspace there is nothing to restart, so the same request starts one.
    if (!tab) return (await tabs.startOruForWorkspace(id, request)).engine.getStatus();
    const { status, pid, error } = await tab.restart(request);
    return { status, pid, error };
  });

  handle("oru:stop", () => {
    // With no active tab nothing is stopped, and the reply is the same.
    tabs.active?.stop();
    return STOPPED_STATUS;
  });

  handle("oru:status", async () => {
    // Awaited first, because the fallback below reads the configured kind synchronously.
    await settleConfiguredEngine();
    return (
      workspaceManager.getActiveOruManager()?.getStatus() ?? {
        ...STOPPED_STATUS,
        engine: getConfiguredEngineKind(),
      }
    );
  });

  handle("oru:detect-installations", async (options) => ({
    installations: await detectOruInstallations(options?.force),
  }));
}

/** For when the turn that the message was to join is no more. */
function asPrompt(command: ConversationCommand): ConversationCommand {
  if (command.type === "prompt") return command;
  // A "steer" becomes a prompt with streamingBehavior "steer", a "follow_up" one with "followUp".
  const streamingBehavior = command.type === "steer" ? "steer" : "followUp";
  return { ...command, type: "prompt", streamingBehavior };
}

/** What was typed before a run began joins it all the same. */
function joiningRun(command: ConversationCommand): ConversationCommand {
  // Steers and follow-ups pass unchanged; a prompt loses any other streamingBehavior it had.
  return command.type === "prompt" ? { ...command, streamingBehavior: "steer" } : command;
}

/** After a failed or refused send, no hint of the message stays recorded. */
async function sendConversationCommand(tab: SessionRuntime, command: ConversationCommand, surface: unknown) {
  // Checked before the hint is recorded, so a bad surface leaves nothing to withdraw; undefined is
  // allowed.
  if (surface !== undefined && !validConversationSurface(surface))
    throw new Error("Invalid conversation context");
  const withdraw = tab.prepareConversationPrompt(command.message, surface);
  try {
    const response = await tab.engine.sendCommand(command);
    // A refusal arrives as a resolved response, which the catch below would miss.
    if (response.success === false) withdraw();
    return response;
  } catch (error) {
    withdraw();
    throw error;
  }
}

function registerCommands({ handle, workspaceManager, getActiveOru }: WorkspaceContext): void {
  function activeTab(): SessionRuntime {
    const tab = workspaceManager.tabs.ownerOfEngine(getActiveOru());
    if (!tab) throw new Error(t("errors.oru.processNotRunning"));
    return tab;
  }

  function converse(command: ConversationCommand, surface: unknown, sent?: HandedMessage) {
    if (sent) {
      // The user may look at another by now.
      const tab = workspaceManager.tabs.find(sent.runtimeId ?? "") ?? activeTab();
      // Whether the message joins a run is known only when the tab calls back, so the command gets
      // its final type there.
      return tab.sendOwned(sent, (joinsRun) =>
        sendConversationCommand(tab, joinsRun ? joiningRun(command) : asPrompt(command), surface),
      );
    }
    // Taken once: gate, hint and command address one engine, even if the user switches away meanwhile.
    const tab = activeTab();
    // Remembered before the tab's send, whose callback may run after a restart.
    const { pid } = tab.engine.getStatus();
    return tab.send(() => {
      // If the pid was 410 at the request and is 523 now, the turn to steer went with the old
      // process, so the command goes as a prompt.
      const isRestarted = tab.engine.getStatus().pid !== pid;
      return sendConversationCommand(tab, isRestarted ? asPrompt(command) : command, surface);
    });
  }

  handle("oru:prompt", (message, options) => {
    const { images, streamingBehavior, conversation, sent } = options ?? {};
    const extras = { ...(images && { images }), ...(streamingBehavior && { streamingBehavior }) };
    return converse({ type: "prompt", message, ...extras }, conversation, sent);
  });
  handle("oru:steer", (message, images, surface, sent) =>
    converse(
      { type: "steer", message, ...(Array.isArray(images) && images.length > 0 && { images }) },
      surface,
      sent,
    ),
  );
  // Passes no handed message, so it takes the pid comparison in converse.
  handle("oru:follow-up", (message, surface) => converse({ type: "follow_up", message }, surface));
  handle("oru:recover-messages", (ids) => workspaceManager.tabs.messages.recover(ids));
  handle("oru:forget-message", (id) => workspaceManager.tabs.messages.forget(id));
  handle("oru:abort", (runtimeId) =>
    runtimeId === undefined ? activeTab().abort() : workspaceManager.tabs.require(runtimeId).abortAll(),
  );
  // Goes straight to the engine, without the tab's send and without a hint.
  handle("oru:bash", (command) => getActiveOru().sendCommand({ type: "bash", command }));
  handle("oru:abort-bash", () => getActiveOru().sendCommand({ type: "abort_bash" }));
}

export function registerOruHandlers(context: WorkspaceContext): void {
  registerLifecycle(context);
  registerCommands(context);
}
