import type { TextKey, Translate } from "@shared/i18n/translate";

const ERROR_TEXTS = new Map<string, TextKey>([
  ["authorization-expired", "onboarding.expired"],
  ["server-update-required", "hosted.serverUpdateRequired"],
  ["rename-forbidden", "workspaceRename.forbidden"],
  ["storage", "hosted.storage"],
  ["disk", "hosted.disk"],
  ["access-removed", "hosted.accessRemoved"],
  ["access-denied", "hosted.accessDenied"],
  ["sign-in-again", "hosted.signInAgain"],
  ["workspace-not-ready", "hosted.workspaceNotReady"],
  ["oru-access-disabled", "hosted.oruAccessDisabled"],
]);

/** What the user reads when the hosted service, or the host on the way to it, has refused. */
export function hostedErrorLabel(code: string, t: Translate): string {
  return t(ERROR_TEXTS.get(code) ?? "hosted.error");
}
