import type { ChatAttachment } from "@shared/files/attachment-rules";
import { placeAmongAlike } from "@shared/workspaces/alike";

/** Projects have many an "index.js", and only the folder tells which is meant. Pictures show what they are. */
export function attachmentLabel(attachment: ChatAttachment, all: readonly ChatAttachment[]): string {
  return (attachment.kind === "text" && placeAmongAlike(attachment, all)) || attachment.name;
}
