/*
 * Supplies the parts of a form about a draft: the list of its changes, a count of what it leaves
 * alone, and a field for the approval note. The parts share no state. Removing a change and
 * editing the note are both passed to the parent, which holds the data.
 */
import { Disclosure } from "@renderer/kit/disclosure";
import { TextArea } from "@renderer/kit/field";
import { IconButton } from "@renderer/kit/icon-button";
import { tellInput } from "@renderer/util/open-forms";
import type { PlanChange, TripOrder } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import { plannedDeparture, plannedItems } from "@shared/travel/trip-presentation";
import { Undo2, X } from "lucide-react";
import { useTranslation } from "react-i18next";
import { TripDateWarning } from "./arrangements/trip-date-warning";
import { TripPlanningDetails } from "./bookings/trip-planning-details";
import { ChangeDescription } from "./change-description";
import { changesOf, MAX_NOTE_LENGTH, type TripActionSubject } from "./trip-action-rules";

interface DraftChangesProps {
  workspaceId: string;
  workspaceName: string;
  /**
   * Its initial state also supplies the trip dates and the planned departure for the date
   * warnings.
   */
  subject: TripActionSubject;
  /** Offers to take each out of the draft. */
  onRemove?(change: PlanChange): void;
}

/** The changes that an action on a draft is about. */
export function DraftChanges({ workspaceId, workspaceName, subject, onRemove }: DraftChangesProps) {
  const { t } = useTranslation();
  return (
    <ul data-span="full" className="-mt-3 grid gap-3">
      {changesOf(subject).map((change) => {
        // A removal hides the planning details, since the item is to go, and its button reads as
        // an undo: taking the removal out of the draft keeps the item in the plan.
        const isRemoval = change.operation === "remove";
        // The date warning prefers the end date in the change's own details and falls back to the
        // departure planned for the same id, so a change that sets no end date is still checked
        // against the known one.
        return (
          <li key={change.id} className="flex items-start gap-2 border-border pt-3 not-first:border-t">
            <div className="grid min-w-0 flex-1 gap-1">
              <ChangeDescription change={change} />
              <TripPlanningDetails
                details={isRemoval ? undefined : change.details}
                workspaceId={workspaceId}
                name={workspaceName}
              />
              <TripDateWarning
                date={change.after?.date}
                departure={change.details?.endDate ?? plannedDeparture(subject.initial, change.id)}
                dates={subject.initial.tripDates}
              />
            </div>
            {onRemove && (
              <IconButton
                icon={isRemoval ? Undo2 : X}
                size="short"
                label={t(isRemoval ? "tripDraft.undoRemovalNamed" : "tripDraft.removeNamed", {
                  name: change.title,
                })}
                onClick={() => onRemove(change)}
              />
            )}
          </li>
        );
      })}
    </ul>
  );
}

interface RetainedItemsProps {
  state: TripOperationState;
  order?: TripOrder;
}

/** How much of the plan the draft leaves as it is. */
export function RetainedItems({ state, order }: RetainedItemsProps) {
  const { t } = useTranslation();
  // Without an order nothing counts as changed, so every planned item is retained.
  const changed = order?.changes.map(({ id }) => id) ?? [];
  // Counts planned items whose id is in no change. With 6 planned items and a draft that amends
  // one, removes another and adds a new one, the result is 4: the added id matches no planned item
  // and takes nothing away.
  const count = plannedItems(state).filter(({ id }) => !changed.includes(id)).length;
  return (
    <p data-span="full" className="quiet">
      {t("tripOps.retainedArrangements", { count })}
    </p>
  );
}

interface ApprovalNoteProps {
  value: string;
  onChange(note: string): void;
}

export function ApprovalNote({ value, onChange }: ApprovalNoteProps) {
  const { t } = useTranslation();
  const label = t("tripOps.approvalEvidence");
  // A note that is already there opens the section, so it can't go unnoticed. The ref below
  // switches from undefined to tellInput once there is text, so React calls it on the first typed
  // character as well as on mounting with a note.
  return (
    <Disclosure title={label} defaultOpen={value !== ""}>
      <TextArea
        // What has come back from a change of the draft is still to be saved, like anything typed.
        ref={value ? tellInput : undefined}
        aria-label={label}
        span="full"
        rows={3}
        maxLength={MAX_NOTE_LENGTH}
        value={value}
        onChange={({ target }) => onChange(target.value)}
      />
    </Disclosure>
  );
}
