import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { Notice } from "@renderer/kit/notice";
import { OperationDialog } from "@renderer/records/operations/operation-dialog";
import { sendOperation } from "@renderer/records/operations/send-operation";
import { latestState, useBasis } from "@renderer/records/operations/use-basis";
import { useFreshZolRead } from "@renderer/records/use-zol-read";
import type { EvidenceUpload } from "@shared/records/evidence-files";
import type { PlanChange } from "@shared/records/trip-operation-state";
import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import { type RefObject, useEffect, useEffectEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import { EvidencePicker } from "../evidence/evidence-picker";
import { ConfirmationTiming } from "./arrangements/confirmation-timing";
import { ApprovalNote, DraftChanges, RetainedItems } from "./draft-review";
import { DeliveryOutcome, ProposedItem, ReferenceNote } from "./trip-action-fields";
import {
  actionTexts,
  approvalObstacles,
  confirmsRemoval,
  initialValues,
  isBlocked,
  isConfirmation,
  isProposal,
  proposalTexts,
  sentValues,
  subjectIn,
  type TripActionSubject,
  type TripActionValues,
  takesFiles,
} from "./trip-action-rules";

/** The way from a review to what takes something out of the draft, on the state that the review stands on by now. */
export interface DraftDetour extends Partial<Pick<TripActionSubject, "initial" | "order">> {
  action: "discard-change" | "cancel";
  change?: PlanChange;
  /** The note of the review, as typed so far. */
  approvalNote: string;
}

interface TripActionProps extends TripActionSubject {
  workspaceId: string;
  model: ZolModel;
  /** Closing leads back to a review. */
  returningToReview?: boolean;
  /** `note` is what the form says of the supplier's answer, unless that may have been saved. */
  close(note: string): void;
  onSaved?(state: TripOperationState): void;
  onDraftAction?(detour: DraftDetour): void;
  returnFocusRef?: RefObject<HTMLElement | null>;
}

/** Records one step of a trip's plan, or of the follow-up of a booking. */
export function TripAction({
  workspaceId,
  model,
  returningToReview,
  close,
  onSaved,
  onDraftAction,
  returnFocusRef,
  ...opened
}: TripActionProps) {
  const { t } = useTranslation();
  const {
    basis: initial,
    renew,
    goOn,
    fields: values,
    setFields: setValues,
  } = useBasis(workspaceId, opened.initial, {
    model,
    fieldsOf: (state, typed?: TripActionValues) => ({
      ...initialValues(subjectIn(state, opened), typed?.itemId),
      // What a supplier has confirmed doesn't move with the plan.
      ...(typed && isConfirmation(opened.action) && { date: typed.date, time: typed.time }),
    }),
    textsOf: (values, state) => proposalTexts(opened.action, values, state, t),
    longTexts: ["reason"],
  });
  const subject = subjectIn(initial, opened);
  const { action, order, task, intakeEvidence } = subject;
  const [files, setFiles] = useState<EvidenceUpload[]>([]);
  const [choosingFiles, setChoosingFiles] = useState(false);
  const [mayBeSaved, setMayBeSaved] = useState(false);
  const change = (patch: Partial<TripActionValues>) => setValues((current) => ({ ...current, ...patch }));
  const detour = (to: Pick<DraftDetour, "action" | "change">) =>
    onDraftAction?.({ ...to, initial, order, approvalNote: values.note });
  const { title, hint, label = title } = actionTexts(subject, t);
  const isReview = action === "approve";

  // What a supplier has confirmed may fit the plan as a colleague has changed it since.
  const isOffPlan = isConfirmation(action) && isBlocked(subject, values, files);
  const { value: newerPlan } = useFreshZolRead(workspaceId, `newer-plan:${isOffPlan}`, async () => ({
    ok: true,
    value: isOffPlan ? await latestState(workspaceId, initial) : null,
  }));
  const newerSubject = newerPlan && subjectIn(newerPlan, opened);
  // Where the colleague has confirmed the booking, too, saving must clash with that.
  const fitsNewerPlan =
    isOffPlan && !!newerSubject && !newerSubject.task?.evidence && !isBlocked(newerSubject, values, files);
  const follow = useEffectEvent(() => void (newerPlan && goOn(newerPlan)));
  useEffect(() => {
    if (fitsNewerPlan) follow();
  }, [fitsNewerPlan]);

  return (
    <OperationDialog
      workspaceId={workspaceId}
      title={title}
      hint={hint}
      label={label}
      blocked={choosingFiles || isBlocked(subject, values, files)}
      conflictHint={t("tripOps.conflictHint")}
      invalidHint={
        takesFiles(action)
          ? t(isConfirmation(action) ? "tripEvidence.saveRejected" : "bookingHistory.saveRejected")
          : undefined
      }
      save={async (requestId) => {
        const reply = await sendOperation(workspaceId, initial, {
          requestId,
          action,
          values: () => sentValues(subject, values, files),
        });
        setMayBeSaved(!reply.ok && !reply.definitive);
        return reply;
      }}
      onSaved={(state) => state.kind === "trip" && onSaved?.(state)}
      renew={renew}
      close={() => close(mayBeSaved ? "" : values.reference)}
      closeLabel={returningToReview ? t("tripDraft.backToReview") : undefined}
      footerAction={
        isReview && (
          <Button variant="bare" onClick={() => detour({ action: "cancel" })}>
            {t("tripDraft.discardAll")}
          </Button>
        )
      }
      returnFocusRef={returnFocusRef}
    >
      {isProposal(action) && (
        <ProposedItem state={initial} timed={action === "propose"} values={values} onChange={change} />
      )}
      {(isReview || action === "cancel" || action === "discard-change") && (
        <DraftChanges
          workspaceId={workspaceId}
          workspaceName={model.label ?? ""}
          subject={subject}
          onRemove={isReview ? (removed) => detour({ action: "discard-change", change: removed }) : undefined}
        />
      )}
      {isReview && (
        <>
          <RetainedItems state={initial} order={order} />
          {approvalObstacles(order, t).map((obstacle) => (
            <Notice key={obstacle} variant="warn">
              {obstacle}
            </Notice>
          ))}
          <ApprovalNote value={values.note} onChange={(note) => change({ note })} />
        </>
      )}
      {(action === "delivery" || action === "reconcile") && (
        <DeliveryOutcome
          mayBeUnknown={action === "delivery"}
          value={values.outcome}
          onChange={(outcome) => change({ outcome })}
        />
      )}
      {isConfirmation(action) && task && !confirmsRemoval(subject) && (
        <ConfirmationTiming
          task={task}
          dates={initial.tripDates}
          value={values}
          onChange={(key, text) => change({ [key]: text })}
        />
      )}
      {(action === "delivery" || action === "reconcile" || takesFiles(action)) && (
        <ReferenceNote
          action={action}
          required={action !== "attach-evidence" && files.length === 0}
          value={values.reference}
          onChange={(text) => change({ reference: text })}
        />
      )}
      {intakeEvidence && (
        <Notice variant="plain" slim>
          {`${intakeEvidence.name} · ${t("intake.existingEvidence")}`}
        </Notice>
      )}
      {takesFiles(action) && (
        <EvidencePicker
          workspaceId={workspaceId}
          reference={initial.reference}
          files={files}
          onChange={setFiles}
          onBusy={setChoosingFiles}
          supplemental={action === "attach-evidence"}
        />
      )}
      {confirmsRemoval(subject) && (
        <div data-span="full">
          <Checkbox
            required
            checked={values.cancelled === "true"}
            label={t("tripOps.confirmCancellation")}
            onChange={(cancelled) => change({ cancelled: String(cancelled) })}
          />
        </div>
      )}
      {action === "accept" && (
        <p data-span="full">{t("tripOps.acceptHint", { reference: evidenceText(subject) })}</p>
      )}
    </OperationDialog>
  );
}

/** What the supplier's confirmation is known by. */
function evidenceText({ task }: TripActionSubject): string {
  const { reference = "", attachments = [] } = task?.evidence ?? {};
  return reference || attachments.map(({ name }) => name).join(", ");
}
