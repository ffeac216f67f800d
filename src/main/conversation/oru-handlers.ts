import { access } from "node:fs/promises";
import { fetchCommands } from "@main/engine/command-catalog";
import { detectOruInstallations } from "@main/engine/lookup/installations";
import { getConfiguredEngineKind } from "@main/engine/lookup/oru-cli";
import { loadAppSettings } from "@main/settings/settings-store";
import { getHomeDir } from "@main/storage/app-data-paths";
import { requireActiveWorkspace, settleConfiguredEngine } from "@main/workspaces/active-engine";
import { applyResumePreference, applyStartDefaults } from "@main/workspaces/runtimes/oru-start-options";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import { STOPPED_STATUS } from "@shared/engine/oru-status";
import type { ConversationCommand } from "@shared/engine/rpc";
import { t } from "@shared/i18n/translate";
import { adoptPermissionMode, restartEngine } from "./engine-restart";
import { sendConversationCommand } from "./send-conversation-command";

const folderOrHome = (folder: string) =>
  access(folder).then(
    () => folder,
    () => getHomeDir() || process.cwd(),
  );

function registerLifecycle({ handle, workspaceManager }: WorkspaceContext): void {
  handle("oru:start", async (given) => {
    const workspace = requireActiveWorkspace(workspaceManager);
    const [settings, cwd] = await Promise.all([loadAppSettings(), folderOrHome(workspace.path)]);
    const options = applyResumePreference(applyStartDefaults({ ...given, cwd }, settings), settings);
    await workspaceManager.startOruForWorkspace(workspace.id, options);
    const manager = workspaceManager.getOruManager(workspace.id);
    if (!manager) throw new Error(t("errors.oru.failedToCreateManager"));
    return manager.getStatus();
  });

  handle("oru:restart", async (given) => {
    const workspace = requireActiveWorkspace(workspaceManager);
    const manager = workspaceManager.getOruManager(workspace.id);
    if (!manager) throw new Error(t("errors.oru.noManagerForWorkspace"));
    const options = applyResumePreference({ cwd: workspace.path, ...given }, await loadAppSettings());
    return restartEngine(workspaceManager, manager, options);
  });

  handle("oru:stop", () => {
    const workspace = workspaceManager.getActiveWorkspace();
    if (workspace) workspaceManager.stopOruForWorkspace(workspace.id);
    return STOPPED_STATUS;
  });

  handle("oru:status", async () => {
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

function registerCommands({ handle, workspaceManager, getActiveOru }: WorkspaceContext): void {
  async function converse(command: ConversationCommand, surface: unknown) {
    // Taken once: gate, hint and command address one engine, even if the user switches away meanwhile.
    const oru = getActiveOru();
    await adoptPermissionMode(workspaceManager, oru);
    await oru.ensurePermissionGate();
    return sendConversationCommand(
      (checked) => oru.sendCommand(checked),
      (message, seen) => workspaceManager.prepareConversationPrompt(oru, message, seen),
      command,
      surface,
    );
  }

  handle("oru:prompt", (message, options) => {
    const { images, streamingBehavior, conversation } = options ?? {};
    const extras = { ...(images && { images }), ...(streamingBehavior && { streamingBehavior }) };
    return converse({ type: "prompt", message, ...extras }, conversation);
  });
  handle("oru:steer", (message, images, surface) =>
    converse(
      { type: "steer", message, ...(Array.isArray(images) && images.length > 0 && { images }) },
      surface,
    ),
  );
  handle("oru:follow-up", (message, surface) => converse({ type: "follow_up", message }, surface));
  handle("oru:abort", () => getActiveOru().sendCommand({ type: "abort" }));
  handle("oru:bash", (command) => getActiveOru().sendCommand({ type: "bash", command }));
  handle("oru:abort-bash", () => getActiveOru().sendCommand({ type: "abort_bash" }));

  handle("commands:list", () => {
    const oru = workspaceManager.getActiveOruManager();
    return oru ? fetchCommands(oru) : [];
  });
}

export function registerOruHandlers(context: WorkspaceContext): void {
  registerLifecycle(context);
  registerCommands(context);
}
