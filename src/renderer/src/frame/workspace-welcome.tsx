export function WorkspaceWelcome() {
  return <main className="h-full" />;
}
