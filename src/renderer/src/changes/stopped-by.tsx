/*
 * Turns an error code into a translated sentence: the code picks a reason's text key, that reason
 * is translated first, and the result is filled into the general message.
 */
import type { TextKey } from "@shared/i18n/translate";
import { useTranslation } from "react-i18next";

/**
 * Several codes may share one reason, as path and storage do, and the user is then told the same.
 * The keys are plain strings, so a misspelt code compiles and ends up at the unknown reason. A Map
 * also finds nothing for a code such as constructor, which a plain object would inherit.
 */
const REASONS = new Map<string, TextKey>([
  ["conflict", "changes.stoppedBy.conflict"],
  ["readback-conflict", "changes.stoppedBy.conflict"],
  ["scope-changed", "changes.stoppedBy.connectionChanged"],
  ["model-changed", "changes.stoppedBy.modelChanged"],
  ["access-denied", "changes.stoppedBy.denied"],
  ["access-removed", "changes.stoppedBy.denied"],
  ["disconnected", "changes.stoppedBy.signedOut"],
  ["sign-in-again", "changes.stoppedBy.signedOut"],
  ["offline", "changes.stoppedBy.offline"],
  ["unavailable", "changes.stoppedBy.offline"],
  ["busy", "changes.stoppedBy.busy"],
  ["storage", "changes.stoppedBy.storage"],
  ["path", "changes.stoppedBy.storage"],
  ["limit", "changes.stoppedBy.limit"],
  ["missing", "changes.stoppedBy.missing"],
  ["trashed", "changes.stoppedBy.missing"],
  ["invalid", "changes.stoppedBy.invalid"],
  ["unsupported", "changes.stoppedBy.unsupported"],
  ["model", "changes.stoppedBy.unsupported"],
  ["uninitialized", "changes.stoppedBy.unsupported"],
  ["no-changes", "changes.stoppedBy.nothing"],
  ["dependencies", "changes.stoppedBy.dependencies"],
  ["overlapping-groups", "changes.stoppedBy.overlap"],
  ["referenced-record", "changes.stoppedBy.references"],
  ["review-required", "changes.stoppedBy.interrupted"],
  ["resume-required", "changes.stoppedBy.interrupted"],
]);

/** Tells what the code of a refused or failed step means. Of any other nobody knows yet what was written. */
export function StoppedBy({ error }: { error: string }) {
  const { t } = useTranslation();
  return t("changes.executionError", { reason: t(REASONS.get(error) ?? "changes.stoppedBy.unknown") });
}
