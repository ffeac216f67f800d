// The chat is a third of the page's script, and the home screen needs none of it. Not `lazy`: React keeps
// a suspended view empty for 300 ms, however soon its code arrives.
import type { ComponentType } from "react";
import { create } from "zustand";

const useChatCode = create<{ Panel?: ComponentType; failure?: unknown }>(() => ({}));

export function loadChat(): Promise<void> {
  return import("@renderer/chat/chat-panel").then(
    ({ ChatPanel }) => useChatCode.setState({ Panel: ChatPanel }),
    (failure: unknown) => useChatCode.setState({ failure }),
  );
}

/** The chat panel, from the moment that the start-up has loaded it. */
export function LateChat() {
  const { Panel, failure } = useChatCode();
  if (failure) throw failure;
  return Panel && <Panel />;
}
