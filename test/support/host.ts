import { registerIpcHandlers } from "@main/app/ipc-handlers";
import type { OruRpcManager } from "@main/engine/oru-rpc-manager";
import { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { onTestFinished } from "vitest";
import { createFakeShell } from "./fake-shell";

export type TestHost = Awaited<ReturnType<typeof startHost>>;

/**
 * The real handlers on the fake shell, reached through the real bridge object; stopped when the test ends.
 * It works in the process's current home and data folder: call `freshHome()` first for empty ones.
 */
export async function startHost() {
  const shell = createFakeShell();
  const workspaceManager = new WorkspaceManager();
  const engines: OruRpcManager[] = [];
  workspaceManager.tabs.onOruManager((engine) => void engines.push(engine));
  await workspaceManager.initialize();
  const context = registerIpcHandlers(shell, workspaceManager);

  async function stop() {
    context.terminalService.stopAll();
    const replyEnded = context.copilot.stop();
    context.stopComms();
    context.workspaceContent.stop();
    workspaceManager.stopAll();
    // Each tells the console of its end, which must not come after the test file's.
    await Promise.all([replyEnded, ...engines.map((engine) => engine.stopAndWait())]);
  }
  onTestFinished(stop);

  const { bridge, invoke } = shell.openPage();
  return { bridge, invoke, shell, context, workspaceManager, stop };
}
