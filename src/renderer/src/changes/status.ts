/*
 * Maps each proposal status to its text key and badge variant. The Record type covers the whole
 * union, so a status added there fails to compile until it has an entry here.
 */
import type { BadgeProps } from "@renderer/kit/badge";
import type { ChangeProposal } from "@shared/changes/change-proposals";
import type { TextKey } from "@shared/i18n/translate";

interface StatusLook {
  text: TextKey;
  /**
   * Left out where the status gets no emphasis, as for drafted or discarded.
   */
  variant?: BadgeProps["variant"];
}

/** How the status of a proposal, or of one of its groups, is told. */
export const STATUS: Record<ChangeProposal["status"], StatusLook> = {
  unsent: { text: "changes.unsent" },
  drafted: { text: "changes.drafted" },
  applying: { text: "changes.applying", variant: "tone" },
  applied: { text: "changes.applied", variant: "good" },
  conflicted: { text: "changes.conflicted", variant: "warn" },
  "partially-applied": { text: "changes.partial", variant: "warn" },
  unresolved: { text: "changes.unresolved", variant: "warn" },
  discarded: { text: "changes.discarded" },
  "changes-requested": { text: "changes.requested" },
};
