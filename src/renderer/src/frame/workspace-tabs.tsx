export function WorkspaceTabs() {
  return <div className="h-11 flex-none bg-margin" />;
}
