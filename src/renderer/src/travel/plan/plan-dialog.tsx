import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import type { RefObject } from "react";
import { BookingActivityDialog } from "./bookings/booking-activity-dialog";
import type { OpenDialog } from "./plan-flow";
import { type DraftDetour, TripAction } from "./trip-action";
import { TripItemWizard } from "./trip-item-wizard";

interface PlanDialogProps {
  workspaceId: string;
  model: ZolModel;
  dialog: OpenDialog;
  close(): void;
  onSaved(state: TripOperationState): void;
  /** Goes on to another action. */
  onOpen(dialog: OpenDialog): void;
  onDetour(detour: DraftDetour): void;
  returnFocusRef: RefObject<HTMLElement | null>;
}

/** The dialog for what the user is recording. */
export function PlanDialog({ dialog, onOpen, onDetour, ...frame }: PlanDialogProps) {
  const { action, date, ...subject } = dialog;
  const { initial, order, task, change } = subject;
  if (action === "activity")
    return (
      order &&
      task && (
        <BookingActivityDialog
          workspaceId={frame.workspaceId}
          initial={initial}
          order={order}
          task={task}
          close={frame.close}
          onAction={(next, activityNote) => onOpen({ action: next, initial, order, task, activityNote })}
        />
      )
    );
  if (action === "add-item")
    return (
      <TripItemWizard
        {...frame}
        initial={initial}
        order={order}
        change={change}
        date={date}
        onSaved={() => frame.onSaved(initial)}
      />
    );
  // Each action is a new intention, and so has a request of its own.
  const key = JSON.stringify([action, order?.id, change?.id, initial.revision]);
  return <TripAction key={key} {...frame} {...subject} action={action} onDraftAction={onDetour} />;
}
