/*
 * Shows one existing share of a conversation and lets the user sync or remove it. Ticking the
 * checkbox goes through `confirmRemoval` into the store and comes back as `removeConfirmed`, which
 * unlocks the removal button.
 */
import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { moment } from "../times";
import type { ClientShare, Share } from "./client-share";

/** A copy that a client's team can read, and its removal. */
export function AttachedShare({ share, attached }: { share: ClientShare; attached: Share }) {
  const { t, i18n } = useTranslation();
  // `detach` checks `removeConfirmed` again itself and clears it once the removal has succeeded,
  // so the next removal needs a new tick.
  const { removeConfirmed, busy } = useStore(share.store);
  const { id, partnerName, lastSyncAt } = attached;
  // An empty `lastSyncAt` reads as not yet synced, while a filled one that `moment` turns into
  // empty text reads as unknown.
  const synced = lastSyncAt
    ? moment(lastSyncAt, i18n.language) || t("commsClientShare.unknown")
    : t("commsClientShare.notYet");
  return (
    <div className="grid w-full justify-items-start gap-3 border-t border-border pt-3">
      <div>
        <p className="strong">{t("commsClientShare.sharedWith", { name: partnerName, synced })}</p>
        <p className="soft">{t("commsClientShare.syncHelp")}</p>
      </div>
      <Button disabled={busy} onClick={share.sync}>
        {t("commsClientShare.syncNow")}
      </Button>
      <Checkbox
        checked={removeConfirmed}
        label={t("commsClientShare.removeConfirm")}
        onChange={share.confirmRemoval}
      />
      <Button variant="danger" disabled={!removeConfirmed || busy} onClick={() => share.detach(id)}>
        {t("commsClientShare.detach")}
      </Button>
    </div>
  );
}
