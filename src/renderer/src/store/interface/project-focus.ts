import type { AppState } from "../app-state";
import { useConversationPresentation } from "./conversation-presentation";

function isTerminalInFront({ activeWorkspace, maximizedTerminals, terminalOpen }: AppState): boolean {
  const { technicalDetails } = useConversationPresentation.getState();
  return terminalOpen && technicalDetails && maximizedTerminals.includes(activeWorkspace?.id ?? "");
}

/** Whoever comes to a project goes on in its shell if they were typing in one or see nothing else, or with the message. */
export function projectFocus(state: AppState) {
  const terminalFocusRequested = state.terminalFocusRequested || isTerminalInFront(state);
  return { terminalFocusRequested, composerFocusRequested: !terminalFocusRequested };
}

/** Whoever asks for the message sees what they type: a terminal in front of it takes its usual height. */
export function uncoverMessage(state: AppState, previous: AppState): void {
  const { activeWorkspace, composerFocusRequested, currentView } = state;
  const isAskedFor = composerFocusRequested && !previous.composerFocusRequested && currentView === "chat";
  if (isAskedFor && activeWorkspace && isTerminalInFront(state))
    state.setTerminalMaximized(activeWorkspace.id, false);
}
