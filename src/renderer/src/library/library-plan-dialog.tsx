/*
 * Puts an item of the travel library into a trip's draft through a form the user can adjust first.
 * Choosing a trip starts a read of its state; once that arrives, the form is filled from the
 * library item and that state, and from then on it lives on its own. Saving sends the item
 * together with the basis it was built on, and when that basis is out of date, renew moves the
 * form to the latest state without losing edits. Choosing another trip closes the form and starts
 * the same path again, with the typed values carried along.
 */
import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { RecordCombobox } from "@renderer/creation/pickers/record-combobox";
import { Labelled } from "@renderer/kit/field";
import { Waiting } from "@renderer/kit/waiting";
import { changedNames } from "@renderer/records/operations/changed-names";
import { OperationDialog } from "@renderer/records/operations/operation-dialog";
import { sendOperation } from "@renderer/records/operations/send-operation";
import { latestState } from "@renderer/records/operations/use-basis";
import { useFreshZolRead } from "@renderer/records/use-zol-read";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import { LONG_ITEM_TEXTS, type TripItemDraft } from "@renderer/travel/plan/trip-item-draft";
import { withNewer } from "@renderer/util/with-newer";
import type { ZolReference } from "@shared/content/workspace-references";
import { referenceToRecord } from "@shared/records/record-reference";
import type { LibraryQuery } from "@shared/records/travel-library";
import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import type { ZolResult } from "@shared/records/zol-result";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { LibraryPlanFields } from "./library-plan-fields";
import { addedItem, itemFromLibrary, type LibraryContent, presetTarget } from "./plan-item";

interface LibraryPlanDialogProps {
  workspaceId: string;
  model: ZolModel;
  library: LibraryQuery;
  content: LibraryContent;
  close(): void;
}

/** The plan as it was when the form opened. What is saved names this very revision. */
interface OpenForm {
  state: TripOperationState;
  /**
   * The edited values, which start from the library's and take each patch of the fields.
   */
  item: TripItemDraft;
  /** It has gone over to a state that somebody else's change has left. */
  isRenewed?: boolean;
}

/** Adds an item of the travel library to the draft of a trip. */
export function LibraryPlanDialog({ workspaceId, model, library, content, close }: LibraryPlanDialogProps) {
  const { t } = useTranslation();
  // The trip, and perhaps the leg, from which the library was opened, if there is one. It only
  // fills in the first choice; the user can pick another trip.
  const preset = presetTarget(library, model);
  const [tripId, setTripId] = useState(preset?.trip.recordId ?? "");
  const [form, setForm] = useState<OpenForm | null>(null);
  /** What the form held when another trip was chosen. */
  const [typed, setTyped] = useState<TripItemDraft>();
  // With no trip chosen the record id is empty, which readTrip takes as a sign to ask nothing.
  const trip = referenceToRecord(model, "trip", tripId);
  const { value, error } = useFreshZolRead(workspaceId, JSON.stringify(["library-plan", trip]), () =>
    readTrip(workspaceId, trip),
  );

  // The preset leg belongs to the preset trip, so it counts only while that trip is chosen.
  // Without a preset the comparison is with undefined, which no trip id equals.
  const itemOn = (state: TripOperationState) =>
    itemFromLibrary(
      { state, model, library, content },
      tripId === preset?.trip.recordId ? preset.legId : undefined,
    );

  // Once open, the form keeps what was typed, whatever a later read tells.
  if (!form && value && !error) {
    // State is set during rendering, which React allows as long as a condition ends it: form is
    // then filled, so the next pass skips this. Values typed for an earlier trip win over the
    // library's, except the leg, whose id would mean nothing in another trip.
    const item = itemOn(value);
    setForm({ state: value, item: { ...item, ...typed, legId: item.legId } });
  }
  // The model may be read anew while the form is open, and the item is saved under that.
  const basis = form && (form.isRenewed ? form.state : { ...form.state, modelDigest: model.modelDigest });

  // Clearing the form is what lets the next trip's state fill it. What was typed is stored only if
  // a form was open, so switching twice before a read has finished does not overwrite it with
  // nothing.
  function choose(chosen: string) {
    if (chosen === tripId) return;
    setTripId(chosen);
    if (form) setTyped(form.item);
    setForm(null);
  }

  async function renew() {
    // Null both when no form is open and when no latest state could be had; the form is left
    // untouched then.
    const latest = basis && (await latestState(workspaceId, basis));
    if (!latest) return null;
    // Works on the form as it is after the wait, since the user may have typed meanwhile. If
    // another trip was chosen in that time, the form is null and stays so.
    setForm((current) => {
      if (!current) return null;
      // The same library item laid over the old and the new state. Set beside the current item,
      // they let the merge tell the user's edits from what the trip's change brought about.
      const [opened, newer] = [itemOn(current.state), itemOn(latest)];
      return {
        state: latest,
        item: withNewer(opened, current.item, newer, { longTexts: LONG_ITEM_TEXTS }),
        isRenewed: true,
      };
    });
    // Compares with the basis from before the wait, as the state just set is not visible in this
    // run.
    return changedNames(basis, latest);
  }

  return (
    <OperationDialog
      workspaceId={workspaceId}
      title={t("tripLibrary.add")}
      hint={form ? t("tripLibrary.hint") : undefined}
      label={form ? t("tripLibrary.save") : undefined}
      conflictHint={t("tripOps.conflictHint")}
      renew={renew}
      blocked={!form}
      save={async (requestId) =>
        form && basis
          ? sendOperation(workspaceId, basis, {
              requestId,
              action: "add-item",
              // Built against the state the form rests on, the same one the leg was chosen from.
              values: () =>
                addedItem(form.item, { state: form.state, library, content }, t("tripLibrary.reason")),
            })
          : { ok: false, error: "invalid", definitive: true }
      }
      onSaved={() => void openWorkspaceRecord(workspaceId, model.label ?? "", trip, "itinerary")}
      close={close}
    >
      <Labelled label={t("tripLibrary.trip")} span="full">
        {(control) => (
          <RecordCombobox
            {...control}
            workspaceId={workspaceId}
            model={model}
            field={{ label: t("tripLibrary.trip"), entity: "trip", required: true }}
            value={tripId}
            onChange={choose}
          />
        )}
      </Labelled>
      {error && (
        <div data-span="full">
          <ZolErrorMessage error={error} />
        </div>
      )}
      {form ? (
        <LibraryPlanFields
          {...form}
          model={model}
          supplier={content.profile.supplier?.name}
          onChange={(patch) => setForm({ ...form, item: { ...form.item, ...patch } })}
        />
      ) : (
        tripId && !error && <Waiting>{t("workspaceHub.loading")}</Waiting>
      )}
    </OperationDialog>
  );
}

/** Nothing is asked before a trip is chosen. */
async function readTrip(
  workspaceId: string,
  reference: ZolReference,
): Promise<ZolResult<TripOperationState | null>> {
  // An ok reply with null, so that an open choice shows neither an error nor a form.
  if (!reference.recordId) return { ok: true, value: null };
  const reply = await oruDesktop.zol.operationRead(workspaceId, { kind: "trip", reference });
  if (!reply.ok) return reply;
  // The read can answer for other kinds of record; anything but a trip becomes a final error
  // instead of reaching the form.
  return reply.value.kind === "trip"
    ? { ok: true, value: reply.value }
    : { ok: false, error: "unavailable", definitive: true };
}
