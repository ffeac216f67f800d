/*
 * Offers the clients that may receive the conversation, shows who would read it, and collects the
 * consent that `attach` requires. The choice and the consent live in the share's store, and
 * choosing another client clears the consent, so a tick given for one team doesn't carry over to
 * the next.
 */
import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { Labelled } from "@renderer/kit/field";
import { Notice } from "@renderer/kit/notice";
import { Select } from "@renderer/kit/select";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { type ClientShare, eligibleEngagements } from "./client-share";

/** Whom to share the conversation with, and the user's consent. */
export function ShareForm({ share }: { share: ClientShare }) {
  const { t } = useTranslation();
  const state = useStore(share.store);
  const { confirmed, busy } = state;
  // Takes the whole state because eligibility depends on both the catalog and the preview: a
  // WhatsApp group must have the name that the engagement gives.
  const engagements = eligibleEngagements(share.provider, state);
  // Looked up among the eligible ones at each render. If the store holds "p1" but a new catalog
  // offers only "p2", `chosen` is undefined: the select falls back to its first option, and both
  // checkbox and button are locked.
  const chosen = engagements.find(({ partnerId }) => partnerId === state.partnerId);
  if (engagements.length === 0) {
    const isGroup = share.provider === "whatsapp";
    return (
      <Notice variant="warn">
        {t(isGroup ? "commsClientShare.notReady" : "commsClientShare.indexedNotReady")}
      </Notice>
    );
  }
  return (
    <>
      <Labelled label={t("commsClientShare.clientTeam")} className="w-full max-w-md">
        {(control) => (
          <Select
            className="w-full"
            value={chosen?.partnerId ?? ""}
            options={[
              { value: "", label: t("commsClientShare.chooseClient") },
              ...engagements.map(({ partnerId, name, teamName }) => ({
                value: partnerId,
                label: `${name} · ${teamName}`,
              })),
            ]}
            onChange={share.choose}
            {...control}
          />
        )}
      </Labelled>
      {chosen && (
        <p>
          {t("commsClientShare.audience", {
            members: chosen.teamMembers.join(", ") || t("commsClientShare.noMembers"),
          })}
        </p>
      )}
      <Checkbox
        checked={confirmed}
        disabled={!chosen}
        label={t("commsClientShare.approval", { team: chosen?.teamName || t("commsClientShare.selected") })}
        onChange={share.confirm}
      />
      <Button variant="primary" disabled={!confirmed || !chosen || busy} onClick={share.attach}>
        {t("commsClientShare.attach")}
      </Button>
    </>
  );
}
