/*
 * Records an activity on a booking's task through a "log-activity" operation. The chosen kind and
 * the typed note live in the dialog's state until they are saved. The user can turn to recording
 * progress instead, and the kind and note then go out through `onAction`, so the typing isn't
 * lost. If that is given up, they can come back in through `first`, which fills the dialog when it
 * opens again.
 */
import { Button } from "@renderer/kit/button";
import { TextArea } from "@renderer/kit/field";
import { Segments } from "@renderer/kit/segments";
import { Toolbar } from "@renderer/kit/toolbar";
import { OperationDialog } from "@renderer/records/operations/operation-dialog";
import { sendOperation } from "@renderer/records/operations/send-operation";
import { useBasis } from "@renderer/records/operations/use-basis";
import { tellInput } from "@renderer/util/open-forms";
import type { BookingTask, TripOrder } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { confirmationOf } from "../trip-action-rules";

const MAX_NOTE = 2_000;

export type ActivityKind = "email" | "call" | "note";

interface BookingActivityDialogProps {
  workspaceId: string;
  /** What the dialog was opened on, and writes against. */
  initial: TripOperationState;
  order: TripOrder;
  task: BookingTask;
  /** What the dialog begins with, after progress was not recorded instead. */
  first: { kind?: ActivityKind; note?: string };
  close(): void;
  /** Records the booking's progress instead, starting from the typed note. */
  onAction(name: "delivery" | "evidence" | "confirm", kind: ActivityKind, note: string): void;
}

/** Notes a message, a call or anything else about a booking. This doesn't change where the booking stands. */
export function BookingActivityDialog({
  workspaceId,
  initial,
  order,
  task,
  first,
  close,
  onAction,
}: BookingActivityDialogProps) {
  const { t } = useTranslation();
  // `basis` goes into the save and `renew` to the dialog, so both have to come from one call of
  // the hook.
  const { basis, renew } = useBasis(workspaceId, initial);
  // `first` counts only when the dialog is mounted. Later changes to it don't reach the fields, so
  // bringing a note back takes a newly mounted dialog.
  const [kind, setKind] = useState(first.kind ?? "note");
  const [note, setNote] = useState(first.note ?? "");

  return (
    <OperationDialog
      workspaceId={workspaceId}
      title={t("bookingActivity.title")}
      hint={task.title}
      label={t("bookingActivity.save")}
      blocked={!note.trim()}
      renew={renew}
      close={close}
      save={(requestId) =>
        sendOperation(workspaceId, basis, {
          requestId,
          action: "log-activity",
          // The note is sent as typed, with any spaces around it; trimming serves only to block an
          // empty one. Three spaces can't be saved, while " called " goes out with both of its
          // spaces.
          values: () => ({ orderId: order.id, taskId: task.id, kind, note }),
        })
      }
    >
      <Segments<ActivityKind>
        className="justify-self-start"
        label={t("bookingActivity.type")}
        value={kind}
        options={[
          { value: "email", label: t("bookingActivity.email") },
          { value: "call", label: t("bookingActivity.call") },
          { value: "note", label: t("bookingActivity.note") },
        ]}
        onChange={setKind}
      />
      <TextArea
        // What has come back is still to be saved, like anything typed.
        ref={first.note ? tellInput : undefined}
        label={t("bookingActivity.details")}
        hint={t("bookingActivity.hint")}
        span="full"
        required
        rows={3}
        maxLength={MAX_NOTE}
        value={note}
        onChange={(event) => setNote(event.target.value)}
      />
      <ProgressChoices task={task} onAction={(name) => onAction(name, kind, note)} />
    </OperationDialog>
  );
}

interface ProgressChoicesProps {
  task: BookingTask;
  /**
   * Narrower than the dialog's own callback: the dialog adds the kind and the note, so the choices
   * needn't know what was typed.
   */
  onAction(name: "delivery" | "evidence" | "confirm"): void;
}

/**
 * Offers the steps that would move the booking on, as logging an activity doesn't. Delivery can be
 * recorded while it is pending or has failed, so a task with any other delivery state shows just
 * the second button. `confirmationOf` picks the action behind that button, and a removal words it
 * as a cancellation.
 */
function ProgressChoices({ task, onAction }: ProgressChoicesProps) {
  const { t } = useTranslation();
  const { accepted, supersededBy, evidence, delivery, operation } = task;
  // A task that is accepted, superseded or already has evidence leaves nothing to record from
  // here, so the whole block disappears, label included.
  if (accepted || supersededBy || evidence) return null;
  return (
    <div data-span="full" className="grid gap-2">
      <span className="label">{t("bookingActivity.outcome")}</span>
      <Toolbar>
        {(delivery === "pending" || delivery === "failed") && (
          <Button onClick={() => onAction("delivery")}>{t("tripOps.recordDelivery")}</Button>
        )}
        <Button onClick={() => onAction(confirmationOf(task))}>
          {t(operation === "remove" ? "tripOps.recordCancellation" : "tripOps.recordEvidence")}
        </Button>
      </Toolbar>
    </div>
  );
}
