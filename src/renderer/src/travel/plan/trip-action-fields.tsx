import { Field, TextArea } from "@renderer/kit/field";
import { SelectField } from "@renderer/kit/select-field";
import type { TripOperationState } from "@shared/records/zol-operations";
import { plannedDeparture, plannedItems, workingTripDraft } from "@shared/travel/trip-presentation";
import { useTranslation } from "react-i18next";
import { TripDateWarning } from "./arrangements/trip-date-warning";
import { bookingOptions } from "./booking-options";
import {
  isConfirmation,
  MAX_NOTE_LENGTH,
  type TripActionName,
  type TripActionValues,
  withItem,
} from "./trip-action-rules";

interface ProposedItemProps {
  state: TripOperationState;
  /** The item moves to another date or time. */
  timed: boolean;
  values: TripActionValues;
  onChange(patch: Partial<TripActionValues>): void;
}

/** Which item of the plan changes, why, and when the advisor works on it. */
export function ProposedItem({ state, timed, values, onChange }: ProposedItemProps) {
  const { t } = useTranslation();
  const { itemId, date, time, reason, workStart, workEnd } = values;
  const draftedFor = (id: string) =>
    workingTripDraft(state.data.orders)?.changes.find((change) => change.id === id);
  // A change would silently undo a removal that the draft proposes.
  const planned = plannedItems(state).filter(
    ({ id }) => id === itemId || draftedFor(id)?.operation !== "remove",
  );

  const isPlanned = planned.some(({ id }) => id === itemId);

  function choose(id: string) {
    const item = planned.find((each) => each.id === id);
    if (item) onChange(withItem(values, { ...item, ...draftedFor(id)?.after }));
  }

  return (
    <>
      <SelectField
        label={t("tripOps.arrangement")}
        span="full"
        required
        // One that a colleague has removed would read as the first of the others.
        value={isPlanned ? itemId : ""}
        options={[
          ...(isPlanned ? [] : [{ value: "", label: t("travelOps.choose") }]),
          ...bookingOptions(planned),
        ]}
        onChange={choose}
      />
      {timed && (
        <>
          <Field
            type="date"
            required
            label={t("tripOps.newDate")}
            value={date}
            onChange={({ target }) => onChange({ date: target.value })}
          />
          <Field
            type="time"
            required
            label={t("tripOps.newTime")}
            value={time}
            onChange={({ target }) => onChange({ time: target.value })}
          />
          <div data-span="full" className="empty:hidden">
            <TripDateWarning
              date={date}
              departure={plannedDeparture(state, itemId)}
              dates={state.tripDates}
            />
          </div>
        </>
      )}
      <TextArea
        label={t("tripOps.reason")}
        span="full"
        rows={3}
        required
        maxLength={MAX_NOTE_LENGTH}
        value={reason}
        onChange={({ target }) => onChange({ reason: target.value })}
      />
      <Field
        type="date"
        label={t("tripOps.workStart")}
        value={workStart}
        onChange={({ target }) => onChange({ workStart: target.value })}
      />
      <Field
        type="date"
        min={workStart}
        label={t("tripOps.workEnd")}
        value={workEnd}
        onChange={({ target }) => onChange({ workEnd: target.value })}
      />
    </>
  );
}

interface DeliveryOutcomeProps {
  mayBeUnknown: boolean;
  value: string;
  onChange(outcome: string): void;
}

export function DeliveryOutcome({ mayBeUnknown, value, onChange }: DeliveryOutcomeProps) {
  const { t } = useTranslation();
  const options = [
    { value: "sent", label: t("tripOps.sent") },
    { value: "failed", label: t("tripOps.failed") },
    ...(mayBeUnknown ? [{ value: "uncertain", label: t("tripOps.uncertain") }] : []),
  ];
  return (
    <SelectField
      label={t("tripOps.deliveryOutcome")}
      span="full"
      value={value}
      options={options}
      onChange={onChange}
    />
  );
}

interface ReferenceNoteProps {
  action: TripActionName;
  required: boolean;
  value: string;
  onChange(text: string): void;
}

export function ReferenceNote({ action, required, value, onChange }: ReferenceNoteProps) {
  const { t } = useTranslation();
  const label = isConfirmation(action) ? "tripEvidence.reference" : "tripOps.reference";
  return (
    <TextArea
      label={t(action === "attach-evidence" ? "tripEvidence.note" : label)}
      span="full"
      rows={3}
      required={required}
      maxLength={MAX_NOTE_LENGTH}
      value={value}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}
