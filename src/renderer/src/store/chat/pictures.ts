import type { ChatMessage } from "@renderer/transcript/chat-types";
import { t } from "@shared/i18n/translate";
import type { PromptOptions } from "./send-prompt";

export type Pictures = Pick<PromptOptions, "images" | "attachments">;

/** What has to go with a prompt when it is sent again. Fails when a picture was too large to be loaded with its history. */
export function picturesOf({ attachments }: ChatMessage): Pictures {
  const missing = attachments?.find(({ data }) => !data);
  if (missing) throw new Error(t("store.messages.pictureNotLoaded", { name: missing.name }));
  return {
    attachments,
    images: attachments?.map(({ mimeType, data }) => ({ type: "image", mimeType, data })),
  };
}
