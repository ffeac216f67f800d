import { appLog } from "@main/log/app-log";
import type { RpcEvent } from "@shared/engine/events";
import { isBlockingUiRequest } from "@shared/engine/extension-ui";
import type { SessionRuntime } from "./session-runtime";
import { settleOnPromptResult } from "./task-prompt";

const PERMISSION_EXTENSION = "oru-desktop-permissions";

function onStatusChange(runtime: SessionRuntime): void {
  if (!runtime.isLive) runtime.revokeReadGrant();
  if (runtime.status === "starting") runtime.permissionsFailed = false;
  // Extensions load before the engine is ready: that failure is this engine's, and running doesn't mend it.
  const hasRecovered = runtime.status === "running" && !runtime.permissionsFailed;
  if (hasRecovered && runtime.activity === "failed") runtime.activity = null;
  runtime.emit();
}

function onEngineEvent(runtime: SessionRuntime, event: RpcEvent): void {
  switch (event.type) {
    case "agent_start":
      runtime.agentRunStarts++;
      runtime.promptRefusal = undefined;
      runtime.setActivity("working");
      break;
    case "agent_end":
    case "session_settled":
    case "agent_settled":
      runtime.setActivity("completed");
      break;
    case "extension_ui_request":
      if (isBlockingUiRequest(event)) runtime.setActivity("needs-approval");
      break;
    case "extension_error":
      if (!JSON.stringify(event).includes(PERMISSION_EXTENSION)) break;
      appLog.error("oru", "Permission extension failed to load", event);
      runtime.permissionsFailed = true;
      runtime.setActivity("failed");
      break;
    case "prompt_result":
      settleOnPromptResult(runtime, event);
      break;
  }
}

/** Derives a runtime's activity from its engine, for as long as the two exist. */
export function followEngine(runtime: SessionRuntime): void {
  const { engine } = runtime;
  engine.on("status-change", () => onStatusChange(runtime));
  engine.on("startup-phase", () => runtime.emit());
  engine.on("exit", () => runtime.setActivity("failed"));
  engine.on("event", (event) => onEngineEvent(runtime, event));
}
