import type { AppState } from "../app-state";
import type { Store } from "../store";
import { useConversationPresentation } from "./conversation-presentation";

const isTerminalShown = ({ terminalOpen }: AppState) =>
  terminalOpen && useConversationPresentation.getState().technicalDetails;

const isTerminalInFront = (state: AppState) =>
  isTerminalShown(state) && state.maximizedTerminals.includes(state.activeWorkspace?.id ?? "");

/** Words belong to a shell that fills the window, or that the user has turned to last, and else to the message. */
export const belongsToShell = (state: AppState) =>
  isTerminalInFront(state) || (isTerminalShown(state) && state.typesInShell);

/** Where whoever comes to a project goes on. */
export function projectFocus(state: AppState) {
  const terminalFocusRequested = belongsToShell(state);
  return { terminalFocusRequested, composerFocusRequested: !terminalFocusRequested };
}

/** Whoever asks for the message sees what they type: a terminal in front of it takes its usual height. */
export function turnToMessage({ get, set }: Store, state: AppState, previous: AppState): void {
  const { activeWorkspace, composerFocusRequested, currentView } = state;
  if (!composerFocusRequested || previous.composerFocusRequested || currentView !== "chat") return;
  if (activeWorkspace && isTerminalInFront(state)) get().setTerminalMaximized(activeWorkspace.id, false);
  set({ typesInShell: false });
}
