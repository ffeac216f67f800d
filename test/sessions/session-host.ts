import { saveAppSettings } from "@main/settings/settings-store";
import type { SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import { installEngine } from "@test/support/engine";
import type { EngineScript } from "@test/support/engine-script";
import { startHost } from "@test/support/host";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect } from "vitest";

/** A host in an empty home, with both engines installed and one workspace open. */
export async function startSessionHost(script?: EngineScript) {
  freshHome();
  const engine = installEngine(script);
  await saveAppSettings({ permissionMode: "trusted" });
  const host = await startHost();
  const workspace = await host.workspaceManager.createWorkspace("My app", tempDir("my-app"));
  await host.workspaceManager.setActiveWorkspace(workspace.id);
  const current = ({ runtimeId }: SessionRuntimeInfo) =>
    host.workspaceManager.tabs.find(runtimeId)?.snapshot();

  /** Waits until the tab's engine has reported its session, and gives the file. */
  async function started(runtime: SessionRuntimeInfo): Promise<string> {
    await expect.poll(() => current(runtime)?.sessionId).toBeTruthy();
    return current(runtime)!.sessionPath!;
  }
  return { ...host, session: host.bridge.session, engine, workspace, cwd: workspace.path, current, started };
}
