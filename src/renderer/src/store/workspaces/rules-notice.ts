import { t } from "@shared/i18n/translate";
import type { ConfirmOptions } from "../interface/confirm-slice";
import { quietly } from "../quietly";
import { saveSettings } from "../settings/settings-slice";
import type { Store } from "../store";
import { trustQuestion } from "./trust-question";

/** An engine's start is noticed in more than one place; all who ask share one question and wait for its outcome. */
export function createRulesNotice(store: Store): () => Promise<void> {
  const running = new Map<string | undefined, Promise<void>>();
  return () => {
    const workspaceId = store.get().activeWorkspace?.id;
    const notice =
      running.get(workspaceId) ?? quietly(showRulesNotice(store)).finally(() => running.delete(workspaceId));
    running.set(workspaceId, notice);
    return notice;
  };
}

async function showRulesNotice(store: Store): Promise<void> {
  const { bridge, get } = store;
  const status = await bridge.permissionRules.workspaceStatus();
  const folder = status.workspacePath;
  // The host trusts whichever workspace is active when it is told to, and a clicked notification can change that.
  const isActive = () => get().activeWorkspace?.path === folder;
  if (!status.hasWorkspaceRules || status.acknowledged || !folder || !isActive()) return;

  const asksForTrust = status.hasAllowRules && !status.trusted;
  const question = asksForTrust
    ? trustQuestion(folder, t("store.confirm.trustWorkspaceMessage"))
    : rulesNotice(folder);
  const confirmed = await get().requestConfirm(question);
  // Another question that took its place is no answer: the next start asks again.
  if (!isActive() || get().confirmRequest) return;
  if (asksForTrust && confirmed) {
    await quietly(get().inShownWorkspace(() => bridge.permissionRules.setWorkspaceTrust(true)));
    // Left just then, the workspace may have got no trust; its next start asks again.
    if (!isActive()) return;
  }
  await acknowledge(store, folder);
}

async function acknowledge(store: Store, folder: string): Promise<void> {
  const { permissionRulesAckWorkspaces: known } = await store.bridge.settings.getAll();
  if (!known.includes(folder))
    await saveSettings(store, { permissionRulesAckWorkspaces: [...known, folder] });
}

const rulesNotice = (folder: string): ConfirmOptions => ({
  title: t("store.confirm.workspaceRulesNoticeTitle"),
  message: t("store.confirm.workspaceRulesNoticeMessage"),
  detail: folder,
  confirmLabel: t("store.confirm.okLabel"),
  cancelLabel: t("common.dismiss"),
  unasked: true,
});
