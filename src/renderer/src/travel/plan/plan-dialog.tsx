/*
 * Picks the dialog for the open action: the activity log, the item wizard, or TripAction for all
 * others. Dialogs don't change the flow themselves: closing, saving, detours and follow-up actions
 * become functions from plan-flow that the parent applies through onFlow.
 */
import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import { nextTripPlanVersion } from "@shared/travel/trip-presentation";
import type { RefObject } from "react";
import { BookingActivityDialog } from "./bookings/booking-activity-dialog";
import { closed, detoured, type OpenDialog, opened, type PlanFlow, saved } from "./plan-flow";
import { TripAction } from "./trip-action";
import { TripItemWizard } from "./trip-item-wizard";

interface PlanDialogProps {
  workspaceId: string;
  model: ZolModel;
  dialog: OpenDialog;
  /** Takes what comes next. */
  onFlow(next: (flow: PlanFlow) => PlanFlow): void;
  /** Called with the number of the new plan. */
  onApproved(version: number): void;
  returnFocusRef: RefObject<HTMLElement | null>;
}

/** The dialog for what the user is recording. */
export function PlanDialog({
  workspaceId,
  model,
  dialog,
  onFlow,
  onApproved,
  returnFocusRef,
}: PlanDialogProps) {
  const { action, date, activityKind, ...subject } = dialog;
  const { initial, order, task, change, activityNote } = subject;
  // closed compares by identity, so it must get the very dialog this was rendered with. After a
  // save has replaced it in the flow, a late close changes nothing.
  const close = (note?: string) => onFlow((flow) => closed(flow, dialog, note));
  const frame = { workspaceId, model, close, returnFocusRef };

  function finish(state: TripOperationState) {
    // The number comes from the trip as it was before the save, just as saved works it out for its
    // notice, so both name the same version.
    if (action === "approve") onApproved(nextTripPlanVersion(initial));
    onFlow((flow) => saved(flow, dialog, state));
  }

  // Without an order and a task nothing is drawn. An action chosen here opens with the activity's
  // kind and note, which lets closed return to the log if that action is abandoned with a note.
  if (action === "activity")
    return (
      order &&
      task && (
        <BookingActivityDialog
          workspaceId={workspaceId}
          initial={initial}
          order={order}
          task={task}
          first={{ kind: activityKind, note: activityNote }}
          close={() => close()}
          onAction={(next, kind, note) =>
            onFlow((flow) =>
              opened(flow, { action: next, initial, order, task, activityKind: kind, activityNote: note }),
            )
          }
        />
      )
    );
  // The wizard's onSaved passes on no new state, so finish gets the initial one; saved doesn't
  // read it for this action.
  if (action === "add-item")
    return (
      <TripItemWizard
        {...frame}
        initial={initial}
        order={order}
        change={change}
        date={date}
        onSaved={() => finish(initial)}
      />
    );
  return (
    <TripAction
      // Each action is a new intention, and so has a request of its own.
      key={JSON.stringify([action, order?.id, change?.id, initial.revision])}
      {...frame}
      {...subject}
      action={action}
      onSaved={finish}
      onDraftAction={(detour) => onFlow((flow) => detoured(flow, dialog, detour))}
    />
  );
}
