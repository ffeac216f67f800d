/*
 * Turns a failure string into a sentence for the user, going from the most specific source to the
 * most general, and tells which failures call for a new sign-in.
 */
import { hostedErrorLabel } from "@renderer/hosted/hosted-error-label";
import { commsRefusal } from "@shared/comms/refusals";
import type { TextKey, Translate } from "@shared/i18n/translate";

const TEXTS = new Map<string, TextKey>([
  ["disconnected", "workspaceContent.errors.signInAgain"],
  ["sign-in-again", "workspaceContent.errors.signInAgain"],
  ["access-removed", "workspaceContent.errors.accessRemoved"],
  ["offline", "commsClientShare.offline"],
  ["draft-conflict", "commsClientShare.conflict"],
  ["invalid", "commsClientShare.refused"],
]);

/** The host fails with a sentence, or with a code of the hosted service. */
export const isCode = (failure: string): boolean => /^[a-z]+(-[a-z]+)*$/.test(failure);

/** These pass with a new sign-in. */
export const needsSignIn = (failure: string): boolean => ["disconnected", "sign-in-again"].includes(failure);

export function failureText(failure: string, t: Translate): string {
  const refusal = commsRefusal(failure);
  // A known refusal wins over `TEXTS`, which is asked only when `commsRefusal` finds none.
  const key = refusal ? (`commsView.refusals.${refusal}` as const) : TEXTS.get(failure);
  if (key) return t(key);
  // Without a key, the shape decides: "some-code" goes to `hostedErrorLabel`, while "Sync failed",
  // with its capital and space, is shown as it is.
  return isCode(failure) ? hostedErrorLabel(failure, t) : failure;
}
