import { basename, join, resolve } from "node:path";
import { sanitizePath } from "@main/sessions/session-paths";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { pathGroupKey } from "@shared/files/path-compare";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { discoverWorkflowProjects, type WorkflowDiscovery } from "./project-discovery";
import {
  projectRunsDir,
  slugFromProjectKey,
  workflowFolder,
  workflowProjectKey,
  workflowProjectsDir,
} from "./workflow-paths";

type Workspace = Pick<WorkspaceRecord, "id" | "name" | "path">;

/** A workspace, or a project that only has workflow files, as one engine's store knows it. */
export interface WorkflowWorkspace extends Workspace {
  projectKey: string;
  workflowEngine: AgentEngineKind;
}

type Project = Omit<WorkflowWorkspace, "workflowEngine">;

const folderName = (path: string) => basename(path) || path;

/** Stands for a project that is no workspace. No engine belongs to it, so its runs can only be read. */
function workflowWorkspaceForPath(folder: string, key?: string): Project {
  const path = resolve(folder);
  const projectKey = key ?? workflowProjectKey(path);
  const name = key ? slugFromProjectKey(key) : folderName(path);
  return { id: `workflow-${projectKey}`, name, path, projectKey };
}

/** A stored path that was once decoded from a session folder's name is replaced by the real one, in memory only. */
function healed({ id, name, path }: Workspace, { projects, sessionDirCwds }: WorkflowDiscovery): Project {
  const projectKey = workflowProjectKey(path);
  const cwd = projects.has(projectKey) ? undefined : sessionDirCwds.get(pathGroupKey(sanitizePath(path)));
  if (!cwd || !projects.has(workflowProjectKey(cwd))) return { id, name, path, projectKey };
  return { id, name: folderName(cwd), path: cwd, projectKey: workflowProjectKey(cwd) };
}

/** The registered workspaces, then every other project with workflow files, then the launch folder. */
export async function resolveWorkflowWorkspaces(
  registered: readonly Workspace[],
  engine: AgentEngineKind,
): Promise<WorkflowWorkspace[]> {
  const launchFolder = process.cwd();
  const knownPaths = [...registered.map(({ path }) => path), launchFolder];
  const discovery = await discoverWorkflowProjects(knownPaths, engine);
  const projects = registered.map((workspace) => healed(workspace, discovery));

  const covered = new Set([...registered, ...projects].map(({ path }) => workflowProjectKey(path)));
  const discovered = [...discovery.projects].map(([key, folder]) =>
    folder
      ? workflowWorkspaceForPath(folder)
      : workflowWorkspaceForPath(join(workflowProjectsDir(engine), key), key),
  );
  for (const projection of [...discovered, workflowWorkspaceForPath(launchFolder)]) {
    if (!covered.has(projection.projectKey)) projects.push(projection);
    covered.add(projection.projectKey);
  }
  return projects.map((project) => ({ ...project, workflowEngine: engine }));
}

/** A run in the first folder hides one of the same id in the second. */
export function workflowRunDirs({ path, projectKey, workflowEngine }: WorkflowWorkspace): string[] {
  return [
    projectRunsDir(projectKey, workflowEngine),
    join(workflowFolder(resolve(path), workflowEngine), "runs"),
  ];
}
