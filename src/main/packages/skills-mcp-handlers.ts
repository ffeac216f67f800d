/*
 * Answers requests for commands, skills and MCP servers. Skills come from two places, the folders
 * on disk and the running engine's command catalogue, and are merged with the disk first. Reading
 * a skill repeats that lookup, so a path counts only if it is listed at that moment.
 */
import { fetchCommands } from "@main/engine/command-catalog";
import { getConfiguredEngineKind } from "@main/engine/lookup/oru-cli";
import { readEditableFile } from "@main/files/editable-file";
import { activeEngineKind, settleConfiguredEngine } from "@main/workspaces/active-engine";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import { isRpcSkillPath } from "@shared/packages/skill-file";
import type { SkillInfo } from "@shared/packages/types";
import { listMcpServers } from "./mcp-servers";
import { listSkills, mergeRpcSkills } from "./skills-discovery";

export function registerSkillsMcpHandlers({ handle, workspaceManager }: WorkspaceContext): void {
  const activeFolder = () => workspaceManager.getActiveWorkspace()?.path;

  async function runningEngineCommands() {
    const oru = workspaceManager.getActiveOruManager();
    // An engine that isn't running has no commands to offer, so the skill list then holds only
    // what is on disk.
    return oru?.getStatus().status === "running" ? fetchCommands(oru) : [];
  }

  async function skillsOnDisk() {
    const cwd = activeFolder() ?? process.cwd();
    return listSkills(cwd, await activeEngineKind(workspaceManager));
  }

  /** Looked up anew: a checkout may since have put a link to any file in a listed skill's place. */
  async function isListedSkillFile(path: string) {
    const isIn = (skills: SkillInfo[]) => skills.some((skill) => skill.path === path);
    // Such a path is made up from the skill's name when the engine gives none, so there is no file
    // to read.
    if (isRpcSkillPath(path)) return false;
    const onDisk = await skillsOnDisk();
    // The engine is asked only when the disk doesn't have the path.
    return isIn(onDisk) || isIn(mergeRpcSkills(onDisk, await runningEngineCommands()));
  }

  handle("commands:list", runningEngineCommands);

  // The order inside Promise.all must match the parameters of mergeRpcSkills, because the results
  // are spread into it.
  handle("skills:list", async () =>
    mergeRpcSkills(...(await Promise.all([skillsOnDisk(), runningEngineCommands()]))),
  );

  handle("skills:read", async (path) => {
    if (!(await isListedSkillFile(path))) return null;
    const file = await readEditableFile(path);
    return file.kind === "text" ? file.content : null;
  });

  handle("mcp:servers-list", async () => {
    const project = activeFolder();
    await settleConfiguredEngine();
    return listMcpServers(getConfiguredEngineKind(), project);
  });
}
