import type { ConversationSurface } from "@shared/content/workspace-conversation";
import type { ComposerDraft } from "@shared/engine/sent-message";
import type { TextKey } from "@shared/i18n/translate";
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
  sendFollowUp(message: string): Promise<void>;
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

  async function enqueue(
    message: string,
    failure: TextKey,
    send: (surface?: ConversationSurface) => Promise<unknown>,
  ) {
    memory.localEchoes.record(message);
    await send(currentSurface(store)).catch((error) => reportFailure(store, failure, error));
  }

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
    sendSteer: (message) =>
      enqueue(message, "store.messages.steerError", (surface) =>
        bridge.commands.steer(message, undefined, surface),
      ),
    sendFollowUp: (message) =>
      enqueue(message, "store.messages.followUpError", (surface) =>
        bridge.commands.followUp(message, surface),
      ),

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
