import { t } from "@shared/i18n/translate";
import type { EngineRights } from "@shared/permissions/engine-rights";
import { isWorking } from "@shared/workspaces/session-runtime";
import { quietly } from "../quietly";
import type { Store } from "../store";

/**
 * A turn keeps the rights that its engine started with. When the user has just taken some back, they decide about
 * the turns of every tab that still have them. A stopped answer is kept, and marked as stopped.
 */
export async function offerToStopTurns(
  { bridge, get }: Store,
  change: "narrowedMode" | "revokedTrust",
  exceeds: (rights: EngineRights) => boolean,
): Promise<void> {
  const exceedingTurns = () =>
    Object.values(get().sessionRuntimes).filter(
      (tab) => isWorking(tab) && !tab.onlyCompacts && tab.rights !== undefined && exceeds(tab.rights),
    );
  const places = new Set(exceedingTurns().map(({ workspaceId }) => workspaceId));
  if (places.size === 0) return;

  const agreed = await get().requestConfirm({
    title: t("store.confirm.stopTurnsTitle"),
    message: t(`store.confirm.${change}Message`),
    detail: get()
      .workspaces.filter(({ id }) => places.has(id))
      .map(({ name }) => name)
      .join(", "),
    confirmLabel: t("store.confirm.stopTurnsLabel"),
    cancelLabel: t("store.confirm.finishTurnsLabel"),
    focusCancel: true,
  });
  if (!agreed) return;
  await Promise.all(exceedingTurns().map(({ runtimeId }) => quietly(bridge.commands.abort(runtimeId))));
}
