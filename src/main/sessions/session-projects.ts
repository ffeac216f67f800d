import { resolve } from "node:path";
import { pathGroupKey } from "@shared/files/path-compare";
import { workspaceNameFromFolderPath } from "@shared/workspaces/folder-name";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { desanitizeSessionDir, sanitizePath } from "./session-paths";

type Project = Pick<WorkspaceRecord, "path" | "name">;
export type SessionWorkspace = Project & Pick<WorkspaceRecord, "earlierFolders">;

/** The project that a session belongs to, by the name of its directory and the folder in its header. */
export type FindProject = (dirName: string, cwd: string | null | undefined) => Project;

export function projectFinder(workspaces: readonly SessionWorkspace[]): FindProject {
  const byDirName = new Map(
    workspaces.map((workspace) => [pathGroupKey(sanitizePath(workspace.path)), workspace]),
  );
  const earlier = workspaces.flatMap((workspace) =>
    (workspace.earlierFolders ?? []).map((folder) => [pathGroupKey(folder), workspace] as const),
  );
  const byFolder = new Map<string, Project>([
    ...earlier,
    ...workspaces.map((workspace) => [pathGroupKey(workspace.path), workspace] as const),
  ]);
  return (dirName, cwd) => {
    // A directory's name is a lossy encoding, so a workspace or the session's header is asked first.
    const workspace =
      byDirName.get(pathGroupKey(dirName)) ?? byDirName.get(pathGroupKey(sanitizePath(dirName)));
    if (workspace) return workspace;
    const path = cwd ? resolve(cwd) : desanitizeSessionDir(dirName);
    return byFolder.get(pathGroupKey(path)) ?? { path, name: workspaceNameFromFolderPath(path) };
  };
}
