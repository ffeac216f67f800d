import { runningPlatform } from "@shared/files/path-compare";

const WINDOWS_ROOT = /^(?:[a-z]:|\\\\)/i;

/** Null for a path outside the workspace folder. Only on Windows is a backslash a separator. */
export function workspaceRelativeGitPath(
  repoPath: string,
  gitPrefix: string,
  onWindows = runningPlatform() === "win32",
): string | null {
  const withSlashes = (text: string) => (onWindows ? text.replaceAll("\\", "/") : text);
  const path = withSlashes(repoPath);
  const folder = withSlashes(gitPrefix).replace(/\/+$/, "");
  if (!folder) return path;
  return path.startsWith(`${folder}/`) ? path.slice(folder.length + 1) : null;
}

/** With the separator that the workspace's own path uses. */
export function joinWorkspacePath(workspacePath: string, relativePath: string): string {
  if (WINDOWS_ROOT.test(workspacePath) && workspacePath.includes("\\"))
    return `${workspacePath.replace(/[\\/]+$/, "")}\\${relativePath.replaceAll("/", "\\")}`;
  return `${workspacePath.replace(/\/+$/, "")}/${relativePath}`;
}
