export function ChatPanel() {
  return <section className="min-h-0 flex-1 bg-chat-column" />;
}
