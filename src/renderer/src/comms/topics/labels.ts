/*
 * Turns codes into words for the screen. Each exported function looks its code up in a fixed table
 * of text keys and passes the key it finds to the caller's `t`. Reasons and scopes fall back to
 * the bare code, sections to the "coming up" text.
 */
import type { TextKey, Translate } from "@shared/i18n/translate";

const REASONS: Record<string, TextKey> = {
  explicit_unresolved_request: "topics.reasonRequest",
  unresolved_conflict: "topics.reasonConflict",
  preparation_deadline: "topics.reasonDeadline",
  outside_seven_day_window: "topics.reasonLater",
  unchanged_since_previous_edition: "topics.reasonUnchanged",
  no_current_action: "topics.reasonQuiet",
  source_changed_since_review: "topics.reasonChanged",
  unreviewed_potentially_important: "topics.reasonReview",
  new_unassessed_evidence: "topics.reasonUnassessed",
  deferred_until_review_time: "topics.reasonDeferred",
  scheduled_context: "topics.reasonSchedule",
  dated_reminder: "topics.reasonReminder",
  stale_or_outside_window: "topics.reasonContextStale",
  undated_stale_or_completed_reminder: "topics.reasonReminderQuiet",
};

const SCOPES: Record<string, TextKey> = {
  all: "topics.all",
  personal: "topics.personal",
  family: "topics.family",
  work: "topics.work",
};

/**
 * Two sections have words of their own; any other code, "later" for example, reads as
 * `topics.comingUp`.
 */
const SECTIONS: Record<string, TextKey> = { review: "topics.needsReview", act: "topics.act" };

/** A code that is not known shows as it is. */
function labelOf(labels: Record<string, TextKey>, code: string, t: Translate): string {
  // A plain index would also find names that objects inherit: "constructor" would give a function
  // instead of a text key.
  const key = Object.hasOwn(labels, code) ? labels[code] : undefined;
  return key ? t(key) : code;
}

export const reasonLabel = (code: string, t: Translate) => labelOf(REASONS, code, t);
export const scopeLabel = (scope: string, t: Translate) => labelOf(SCOPES, scope, t);

/** Where an item stands in the brief. */
export const sectionLabel = (section: string, t: Translate) =>
  t((Object.hasOwn(SECTIONS, section) && SECTIONS[section]) || "topics.comingUp");
