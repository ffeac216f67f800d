/*
 * Connects the page's calls to the host and forwards host events to the page. One context is
 * created and passed through the handler groups in turn; workspace content, council, copilot,
 * comms and activity follow by hand, because some of them return something that a later step or
 * the quit needs. The whole registration runs without a wait, and start-up calls it before showing
 * the window, so the page finds the handlers in place.
 */
import { registerCopilotHandlers } from "@main/assistant/copilot-handlers";
import { registerCommitMessageHandlers } from "@main/commit-message/commit-message-handlers";
import { registerCommsHandlers } from "@main/comms/comms-handlers";
import { wireExtensionUiIpc } from "@main/conversation/extension-ui-ipc";
import { registerOruHandlers } from "@main/conversation/oru-handlers";
import { registerSessionHandlers } from "@main/conversation/sessions/session-handlers";
import { registerCouncilHandlers } from "@main/council/council-handlers";
import { registerFileHandlers } from "@main/files/file-handlers";
import { registerGitConveyorHandlers } from "@main/git/git-conveyor-handlers";
import { NO_WINDOW } from "@main/ipc/window-controls";
import { registerLinkedTaskHandlers } from "@main/linked-tasks/linked-task-handlers";
import { registerModelHandlers } from "@main/models/model-handlers";
import { registerModelsConfigHandlers } from "@main/models/models-config-handlers";
import { registerPackageHandlers } from "@main/packages/package-handlers";
import { registerSkillsMcpHandlers } from "@main/packages/skills-mcp-handlers";
import { registerTypeSafeHandlers } from "@main/packages/typesafe-handlers";
import { registerPermissionRulesHandlers } from "@main/permissions/permission-rules-handlers";
import { registerTagHandlers } from "@main/sessions/tag-handlers";
import type { Shell } from "@main/shell/shell";
import { registerSubagentHandlers } from "@main/subagents/subagent-handlers";
import { registerDiagnosticsHandlers } from "@main/system/diagnostics-handlers";
import { registerSystemHandlers } from "@main/system/system-handlers";
import { registerUpdateHandlers } from "@main/system/update-handlers";
import { registerTerminalHandlers } from "@main/terminal/terminal-handlers";
import { registerThemeHandlers } from "@main/themes/theme-handlers";
import { registerVoiceHandlers } from "@main/voice/voice-handlers";
import { registerWorkflowHandlers } from "@main/workflows/workflow-handlers";
import { registerWorkspaceHandlers } from "@main/workspaces/workspace-handlers";
import type { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { wireWorkspaceActivity } from "./activity/workspace-activity-wiring";
import { type AppContext, createAppContext } from "./app-context";
import { registerSettingsHandlers } from "./settings-handlers";
import { keepUnsavedText } from "./window/unsaved-texts";
import { registerWorkspaceContentHandlers, type WorkspaceContent } from "./workspace-content";

/**
 * What start-up stores in the app state. The three additions are kept because `releaseServices`
 * has to stop each of them at the quit.
 */
export interface HostServices extends AppContext {
  workspaceContent: WorkspaceContent;
  stopComms(): void;
  copilot: ReturnType<typeof registerCopilotHandlers>;
}

/** In this order: a later group may rely on the earlier ones. */
const HANDLER_GROUPS: ((context: AppContext) => void)[] = [
  registerOruHandlers,
  registerTerminalHandlers,
  registerSessionHandlers,
  registerModelHandlers,
  registerSettingsHandlers,
  registerPermissionRulesHandlers,
  registerThemeHandlers,
  registerWorkspaceHandlers,
  registerLinkedTaskHandlers,
  registerPackageHandlers,
  registerSkillsMcpHandlers,
  registerModelsConfigHandlers,
  registerTagHandlers,
  registerFileHandlers,
  registerGitConveyorHandlers,
  registerCommitMessageHandlers,
  registerSystemHandlers,
  registerUpdateHandlers,
  registerDiagnosticsHandlers,
  registerWorkflowHandlers,
  registerSubagentHandlers,
  registerVoiceHandlers,
  registerTypeSafeHandlers,
];

/**
 * The last two parameters have defaults, so a host without a window can register the same
 * handlers. Start-up passes both.
 */
export function registerIpcHandlers(
  shell: Shell,
  workspaceManager: WorkspaceManager,
  windowControls = NO_WINDOW,
  iconPath = "",
): HostServices {
  const context = createAppContext(shell, workspaceManager, windowControls, iconPath);
  // Subscribed before the groups run, so that a runtime reported during their registration also
  // reaches the page.
  workspaceManager.tabs.onSessionRuntime((runtime) => context.broadcast("event:session-runtime", runtime));
  for (const register of HANDLER_GROUPS) register(context);
  // Not in the list above, since its result is needed: copilot takes the whole of it and comms
  // takes its `hosted` connections. It must therefore come before both.
  const workspaceContent = registerWorkspaceContentHandlers(context);
  registerCouncilHandlers(context);
  const copilot = registerCopilotHandlers(context, workspaceContent);
  // Registering returns the function that stops comms again; it travels in the result to the quit.
  const stopComms = registerCommsHandlers(context, workspaceContent.hosted);
  const activity = wireWorkspaceActivity(context);
  // Needs the activity wiring from the line before: counts of pending extension requests are
  // passed on to it through `handlePendingCounts`.
  wireExtensionUiIpc(context, activity.handlePendingCounts);
  context.handle("ui:text-keep", keepUnsavedText);
  workspaceManager.files.onFileChange((change) => context.broadcast("event:file-change", change));
  // A new object, not the context the handlers hold. The services and the set of approved paths
  // are the same in both, but a field reassigned on one would not change on the other, and
  // handlers do not see the three additions.
  return { ...context, workspaceContent, copilot, stopComms };
}
