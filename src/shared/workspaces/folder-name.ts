/** The last piece of the path, on any platform; a root is named after the whole path. */
export function workspaceNameFromFolderPath(path: string): string {
  return path.split(/[/\\]/).findLast(Boolean) ?? path;
}
