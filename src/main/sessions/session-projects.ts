import { resolve } from "node:path";
import { realFolder } from "@main/util/real-folder";
import { pathGroupKey } from "@shared/files/path-compare";
import { workspaceNameFromFolderPath } from "@shared/workspaces/folder-name";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { desanitizeSessionDir, sanitizePath } from "./session-paths";

type Project = Pick<WorkspaceRecord, "path" | "name">;
export type SessionWorkspace = Project & Pick<WorkspaceRecord, "earlierFolders">;

/** The project that a session belongs to, by the name of its directory and the folder in its header. */
export type FindProject = (dirName: string, cwd: string | null | undefined) => Project;

/** A folder as it was opened, and as the engines know it: without links. */
export async function folderKeys(folder: string): Promise<string[]> {
  return [folder, await realFolder(folder)].map((path) => pathGroupKey(path));
}

/** The workspace that was used last comes first. */
export async function projectFinder(workspaces: readonly SessionWorkspace[]): Promise<FindProject> {
  const keyed = async (workspace: SessionWorkspace, folder = workspace.path) =>
    (await folderKeys(folder)).map((key): [string, Project] => [key, workspace]);
  const folders = await Promise.all([
    ...workspaces.flatMap((each) => (each.earlierFolders ?? []).map((folder) => keyed(each, folder))),
    // Of two that are listed for one folder, once through a link, the first is meant.
    ...workspaces.toReversed().map((each) => keyed(each)),
  ]);
  const byFolder = new Map(folders.flat());
  const byDirName = new Map(
    workspaces.map((workspace) => [pathGroupKey(sanitizePath(workspace.path)), workspace]),
  );

  return (dirName, cwd) => {
    // Folders such as shop/api and shop-api share a directory's name, so it counts only without a header.
    const named = cwd
      ? []
      : [dirName, sanitizePath(dirName)].map((name) => byDirName.get(pathGroupKey(name)));
    const path = cwd ? resolve(cwd) : desanitizeSessionDir(dirName);
    const known = named.find(Boolean) ?? byFolder.get(pathGroupKey(path));
    return known ?? { path, name: workspaceNameFromFolderPath(path) };
  };
}
