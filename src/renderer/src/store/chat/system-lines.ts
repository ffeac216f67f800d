import type { ChatMessage } from "@renderer/transcript/chat-types";
import { generateId } from "@renderer/transcript/message-id";
import { type TextKey, t } from "@shared/i18n/translate";
import { errorMessage } from "@shared/util/errors";
import type { Store } from "../store";

export function systemLine(content: string, id = generateId()): ChatMessage {
  return { id, role: "system", content, timestamp: Date.now() };
}

export function addSystemLine({ get }: Store, content: string): void {
  get().addMessage(systemLine(content));
}

/** `key` names a text that takes the failure's message as its detail. */
export function reportFailure(store: Store, key: TextKey, error: unknown): void {
  addSystemLine(store, t(key, { detail: errorMessage(error) }));
}

/** The engine's reasons may be empty. */
export function engineErrorText(reason: string): string {
  return t("store.messages.error", { detail: reason || t("store.messages.unknownError") });
}
