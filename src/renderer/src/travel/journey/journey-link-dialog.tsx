/*
 * Collects the platform's trip id and an item id for one or more arrangements, and saves them as
 * the trip's binding. The form starts from the existing binding, if there is one. Saving sends the
 * links together with the revisions of the trip and of the binding that the form was opened on. On
 * success the new binding goes to the owner and the dialog closes, and on failure it stays open
 * with the error.
 */
import { Field } from "@renderer/kit/field";
import { LongForm } from "@renderer/kit/long-form";
import { Notice } from "@renderer/kit/notice";
import type { JourneyBinding } from "@shared/records/journey";
import type { TripArrangement } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import { errorMessage } from "@shared/util/errors";
import { useState } from "react";
import { useTranslation } from "react-i18next";

interface JourneyLinkDialogProps {
  workspaceId: string;
  /** The trip that is reviewed. */
  state: TripOperationState;
  items: TripArrangement[];
  /**
   * Null while the trip has no links, in which case the fields start out blank.
   */
  binding: JourneyBinding | null;
  /**
   * Receives the binding as the host returned it, before `onClose` is called.
   */
  onBound(binding: JourneyBinding): void;
  onClose(): void;
}

/** Where an advisor says which trip and items of the platform are those of this trip. */
export function JourneyLinkDialog({
  workspaceId,
  state,
  items,
  binding,
  onBound,
  onClose,
}: JourneyLinkDialogProps) {
  const { t } = useTranslation();
  // Kept from the first render, as there is no setter. A binding or items that change meanwhile
  // alter neither the fields nor the revision that is sent. Revision 0 stands for no binding yet.
  const [reviewed] = useState({ items, revision: binding?.revision ?? 0 });
  const [tripId, setTripId] = useState(binding?.platformTripId ?? "");
  const [links, setLinks] = useState<Record<string, string>>(binding?.itemLinks ?? {});
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  // Pairs of arrangement and platform item, trimmed and without blank fields: " 12 " for a and
  // nothing for b gives [["a", "12"]]. Old links of arrangements that aren't among the reviewed
  // items are dropped when saving.
  const filled = reviewed.items.flatMap(({ id }) => {
    const itemId = links[id]?.trim();
    return itemId ? [[id, itemId]] : [];
  });

  async function save() {
    setBusy(true);
    setError(null);
    try {
      const bound = await oruDesktop.journey.bind({
        localWorkspaceId: workspaceId,
        localTrip: state.reference,
        localTripRevision: state.observed.tripRevision,
        platformTripId: tripId.trim(),
        itemLinks: Object.fromEntries(filled),
        expectedRevision: reviewed.revision,
      });
      onBound(bound);
      onClose();
    } catch (failure) {
      // Only a failure ends the busy state, since success closes the dialog. What was entered is
      // kept for another try.
      setError(errorMessage(failure));
      setBusy(false);
    }
  }

  return (
    <LongForm
      title={t("journeyAtlas.platformLink")}
      line={t("journeyAtlas.exactIdInstruction")}
      onClose={onClose}
      submitLabel={t(busy ? "journeyAtlas.checkingAccess" : "journeyAtlas.saveLinks")}
      onSubmit={save}
      busy={busy}
      startsInField
      invalid={!tripId.trim() || filled.length === 0}
      outcome={error && <Notice variant="bad">{error}</Notice>}
    >
      <Field
        label={t("journeyAtlas.platformTripId")}
        placeholder={t("journeyAtlas.platformTripIdPlaceholder")}
        span="full"
        required
        value={tripId}
        onChange={({ target }) => setTripId(target.value)}
      />
      {reviewed.items.map(({ id, title }) => (
        <Field
          key={id}
          label={title}
          placeholder={t("journeyAtlas.platformItemId")}
          value={links[id] ?? ""}
          onChange={({ target }) => setLinks((entered) => ({ ...entered, [id]: target.value }))}
        />
      ))}
    </LongForm>
  );
}
