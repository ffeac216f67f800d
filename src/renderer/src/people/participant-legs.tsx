/*
 * Shows a participant's share in a trip: a fixed line for the whole trip, or the titles of the
 * selected legs. The legs are queried in a component of its own, so no query runs for people on
 * the whole trip.
 */
import { useZolRead } from "@renderer/records/use-zol-read";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { useTranslation } from "react-i18next";

const MAX_LEGS = 100;

interface ParticipantLegsProps {
  workspaceId: string;
  model: ZolModel;
  /** What assigns a person to a trip. */
  participant: ZolRecord;
}

/** Which part of the trip a person takes part in. */
export function ParticipantLegs(props: ParticipantLegsProps) {
  const { t } = useTranslation();
  // Anything but exactly "selected" counts as the whole trip, a missing value included.
  return props.participant.values.leg_scope === "selected" ? (
    <SelectedParticipantLegs {...props} />
  ) : (
    <p className="soft">{t("tripFlow.wholeTripParticipation")}</p>
  );
}

function SelectedParticipantLegs({ workspaceId, model, participant }: ParticipantLegsProps) {
  const { t } = useTranslation();
  // Serialized as a whole, the query is also the key of the read: another participant or model
  // digest makes another key.
  const query = {
    queryId: "participant:related:legs",
    context: participant.reference,
    modelDigest: model.modelDigest,
    limit: MAX_LEGS,
  };
  const { value, error } = useZolRead(workspaceId, JSON.stringify(query), () =>
    oruDesktop.zol.query(workspaceId, query),
  );
  return (
    <div>
      <p className="quiet">{t("tripFlow.selectedLegs")}</p>
      {error ? (
        <ZolErrorMessage error={error} />
      ) : (
        value?.rows.map(({ reference, references }) => (
          <p key={reference.recordId}>{references.trip_leg_id?.title || t("workspaceHub.notSet")}</p>
        ))
      )}
    </div>
  );
}
