export function WorkspaceSearch() {
  return null;
}
