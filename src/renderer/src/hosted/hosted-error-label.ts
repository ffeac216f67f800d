import type { HostedConnection } from "@shared/hosted/hosted-workspace";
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

/**
 * What the user reads when the hosted service, or the host on the way to it, has refused. `known` is the connection that a
 * sign-in was to renew.
 */
export function hostedErrorLabel(code: string, t: Translate, known: HostedConnection | null = null): string {
  if (code !== "other-account" || !known) return t(ERROR_TEXTS.get(code) ?? "hosted.error");
  const { workspaceName: workspace, accountEmail, accountLabel, binding } = known;
  return t("hosted.otherAccount", { workspace, account: accountEmail ?? accountLabel ?? binding.accountId });
}
