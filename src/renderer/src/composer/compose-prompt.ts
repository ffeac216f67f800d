import type { DraftedOptions } from "@renderer/store/chat/send-prompt";
import { ATTACHMENT_DATA_NOTE, formatAttachedFile } from "@shared/chat/untrusted-data";
import type { ComposerDraft } from "@shared/engine/sent-message";
import { attachmentLabel } from "./attachments/attachment-label";

/** Text files follow the user's words as quoted data; images travel beside them. */
export function composePrompt(draft: ComposerDraft): { prompt: string; options: DraftedOptions } {
  const blocks = draft.attachments
    .filter((attachment) => attachment.kind === "text")
    .map((file) =>
      formatAttachedFile(attachmentLabel(file, draft.attachments), file.content, ATTACHMENT_DATA_NOTE),
    );
  const prompt = draft.text + blocks.join("");

  const pictures = draft.attachments.filter((attachment) => attachment.kind === "image");
  if (pictures.length === 0) return { prompt, options: { draft } };
  const images = pictures.map(({ image }) => image);
  const attachments = pictures.map(({ kind, name, image: { mimeType, data } }) => ({
    kind,
    name,
    mimeType,
    data,
  }));
  return { prompt, options: { draft, images, attachments } };
}
