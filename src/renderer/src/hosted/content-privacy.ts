import type { HostedBinding } from "@shared/hosted/hosted-workspace";
import type { TextKey } from "@shared/i18n/translate";

export const isShared = (binding: HostedBinding | undefined): boolean => binding?.visibility === "agency";

/** What the writing about a person is called. */
export const personNotesLabel = (binding: HostedBinding | undefined): TextKey =>
  isShared(binding) ? "recordProfile.notes" : "workspaceHub.privateNotes";

/** Who can see saved content: that depends on where it lies, whatever records it refers to. */
export function contentPrivacyLabel(binding: HostedBinding | undefined): TextKey {
  if (isShared(binding)) return "hosted.agency";
  return binding?.visibility === "personal" ? "hosted.personal" : "intake.private";
}
