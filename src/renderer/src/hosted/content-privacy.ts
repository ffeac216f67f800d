import type { HostedBinding } from "@shared/hosted/hosted-workspace";
import type { TextKey } from "@shared/i18n/translate";

/** Who can see saved content: that depends on where it lies, whatever records it refers to. */
export function contentPrivacyLabel(binding: HostedBinding | undefined): TextKey {
  if (binding?.visibility === "agency") return "hosted.agency";
  return binding?.visibility === "personal" ? "hosted.personal" : "intake.private";
}
