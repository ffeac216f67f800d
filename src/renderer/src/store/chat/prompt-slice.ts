import type { ComposerDraft } from "@shared/engine/sent-message";
import { watchChat } from "../overtaken";
import { quietly } from "../quietly";
import type { Store } from "../store";
import { branchFromMessage, editAndResend } from "./fork-at-message";
import { recoverMessages } from "./owned-messages";
import { currentSurface, type HeldPrompt, holdPrompt, type PromptOptions, sendPrompt } from "./send-prompt";
import { reportFailure } from "./system-lines";

const MAX_PROMPT_HISTORY = 200;

/** What the user says to the engine. None of these rejects: a failure becomes a line of the chat, or nothing. */
export interface PromptSlice {
  /** The prompts sent from this chat, oldest first. */
  promptHistory: string[];

  recordPrompt(text: string): void;
  /**
   * Starts the engine if need be; during a turn the message steers it. False when the message never got into
   * the chat, because the engine did not start or the user moved on meanwhile.
   */
  sendPrompt(message: string, options?: PromptOptions): Promise<boolean>;
  holdPrompt(draft: ComposerDraft): HeldPrompt;
  sendSteer(message: string): Promise<void>;
  abort(): Promise<void>;
  /** Gives back what was sent before this page and will reach no conversation. */
  recoverSteers(): void;
  /** Forks the session at a user message and sends the new text; true when it was sent. */
  editAndResend(messageId: string, text: string): Promise<boolean>;
  branchFromMessage(messageId: string): Promise<void>;
  compactContext(): Promise<void>;
}

export const createPromptSlice = (store: Store): PromptSlice => {
  const { bridge, get, set, memory } = store;

  return {
    promptHistory: [],

    recordPrompt(typed) {
      const text = typed.trim();
      const { promptHistory } = get();
      if (text && text !== promptHistory.at(-1)) {
        set({ promptHistory: [...promptHistory, text].slice(-MAX_PROMPT_HISTORY) });
      }
    },

    sendPrompt: (message, options) => sendPrompt(store, message, options),
    holdPrompt: (draft) => holdPrompt(store, draft),
    recoverSteers: () => void recoverMessages(store),
    async sendSteer(message) {
      memory.localEchoes.record(message);
      await bridge.commands
        .steer(message, undefined, currentSurface(store))
        .catch((error) => reportFailure(store, "store.messages.steerError", error));
    },

    async abort() {
      const isCurrent = watchChat(store);
      const runs = memory.agentRunStarts;
      const reply = await quietly(get().inShownWorkspace(() => bridge.commands.abort()));
      // What has streamed stays until the engine's closing events commit it.
      if (reply && isCurrent() && memory.agentRunStarts === runs) set({ isStreaming: false });
    },

    editAndResend: (messageId, text) => editAndResend(store, messageId, text),
    branchFromMessage: (messageId) => branchFromMessage(store, messageId),

    async compactContext() {
      if (!(await quietly(get().inShownWorkspace(() => bridge.session.compact())))) return;
      void get().refreshSessionState();
      void get().refreshSessionStats();
    },
  };
};
