export function StatusBar() {
  return <footer className="h-7 flex-none border-border border-t bg-margin" />;
}
