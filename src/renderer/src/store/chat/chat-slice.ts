import type { ChatMessage } from "@renderer/transcript/chat-types";
import { withLines } from "@renderer/transcript/unsaid-lines";
import type { Store } from "../store";
import { systemLine } from "./system-lines";
import { idleTurnState, type TurnState } from "./turn-state";

/** The conversation on view. */
export interface ChatSlice extends TurnState {
  /** Oldest first. */
  messages: ChatMessage[];

  addMessage(message: ChatMessage): void;
  /** A line of the application's own: it outlasts the history loads that are still to come. */
  addNotice(content: string): void;
  /** Empties the chat with all that belongs to it; a history load in flight then writes nothing. */
  clearMessages(): void;
}

export const createChatSlice = ({ get, set, memory }: Store): ChatSlice => ({
  ...idleTurnState(),
  messages: [],

  addMessage: (message) => set({ messages: withLines(get().messages, message) }),

  addNotice(content) {
    const line = systemLine(content);
    memory.notices = [...memory.notices, line];
    get().addMessage(line);
  },

  clearMessages() {
    memory.historyLoad = null;
    memory.loadedFile = null;
    memory.notices = [];
    memory.localEchoes.clear();
    set({
      ...idleTurnState(),
      messages: [],
      promptHistory: [],
      subagentTasks: [],
      subagentEventsSupported: false,
      selectedSubagentTaskId: null,
    });
  },
});
