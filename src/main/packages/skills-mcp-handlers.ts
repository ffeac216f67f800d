import { fetchCommands } from "@main/engine/command-catalog";
import { getConfiguredEngineKind } from "@main/engine/lookup/oru-cli";
import { activeEngineKind, settleConfiguredEngine } from "@main/workspaces/active-engine";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import { listMcpServers } from "./mcp-servers";
import { listSkills, mergeRpcSkills } from "./skills-discovery";

export function registerSkillsMcpHandlers({ handle, workspaceManager }: WorkspaceContext): void {
  const activeFolder = () => workspaceManager.getActiveWorkspace()?.path;

  async function runningEngineCommands() {
    const oru = workspaceManager.getActiveOruManager();
    return oru?.getStatus().status === "running" ? fetchCommands(oru) : [];
  }

  handle("commands:list", runningEngineCommands);

  handle("skills:list", async () => {
    const cwd = activeFolder() ?? process.cwd();
    const onDisk = activeEngineKind(workspaceManager).then((engine) => listSkills(cwd, engine));
    return mergeRpcSkills(...(await Promise.all([onDisk, runningEngineCommands()])));
  });

  handle("mcp:servers-list", async () => {
    const project = activeFolder();
    await settleConfiguredEngine();
    return listMcpServers(getConfiguredEngineKind(), project);
  });
}
