/*
 * Builds a form for one fee and sends it as a "save-fee" operation, either to store the fee or to
 * remove it. The editable row comes from openingFee and lives in useBasis, while the sole due
 * date, the reason and the removal switch are local state beside it. FeeFields shows the row and
 * passes partial changes back up through edit and setDue. On saving, feeToSend folds the due date
 * into the row, and the operation goes out against the basis held by useBasis rather than the data
 * prop.
 */
import { Button } from "@renderer/kit/button";
import { TextArea } from "@renderer/kit/field";
import { OperationDialog } from "@renderer/records/operations/operation-dialog";
import { sendOperation } from "@renderer/records/operations/send-operation";
import { useBasis } from "@renderer/records/operations/use-basis";
import type { FeeRow } from "@shared/records/trip-creation";
import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import type { ZolDocument, ZolRecord } from "@shared/records/zol-record";
import type { TripFee } from "@shared/travel/trip-commercial";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { FeeFields } from "./fee-fields";
import { feeTexts, feeToSend, isFeeIncomplete, latestFee, openingFee, openingReason } from "./fee-form";
import { feeCurrency } from "./fee-money";

const MAX_REASON_LENGTH = 2_000;

interface FeeDialogProps {
  workspaceId: string;
  model: ZolModel;
  /** The trip. */
  record: ZolRecord;
  data: TripOperationState;
  /** Null adds one. */
  fee: TripFee | null;
  close(): void;
  saved(): void;
  /** A document that was filed with the trip. */
  intakeEvidence?: ZolDocument;
}

/** Adds, changes or removes what the advisor charges for a trip. */
export function FeeDialog({
  workspaceId,
  model,
  record,
  data,
  fee,
  close,
  saved,
  intakeEvidence: document,
}: FeeDialogProps) {
  const { t } = useTranslation();
  // Taken from the opened fee, then the model, then "USD". The draft has no part in it, so typing
  // can't change the currency shown in the labels.
  const currency = feeCurrency(fee?.values, model.currency);
  const {
    basis,
    renew,
    fields: draft,
    setFields: setDraft,
  } = useBasis(workspaceId, data, {
    // The fee is looked up again in the setup passed in, so the form starts from its present
    // values and not from the copy in the prop. If it is gone from that setup, the prop fills the
    // form instead. With no fee, null goes through and openingFee makes a row with a fresh UUID as
    // its key.
    fieldsOf: ({ setup }) =>
      openingFee({ model, trip: record, setup, fee: fee && (latestFee(setup, fee) ?? fee), document }),
    textsOf: (draft, { setup }) => ({
      // Saved here, a fee that somebody else has removed comes back.
      ...(fee && { [fee.title]: !setup || latestFee(setup, fee) ? "" : t("workspaceOps.removed") }),
      ...feeTexts(t, draft, currency),
    }),
    longTexts: ["notes"],
  });
  // Matters only while a fixed fee has no installments. Otherwise feeToSend returns the draft as
  // it is and this date isn't sent.
  const [due, setDue] = useState("");
  const [reason, setReason] = useState(() => openingReason(document));
  // Goes from false to true and not back, so leaving removal means closing the dialog. It also
  // changes what blocks saving: a blank reason when removing, a missing description or price
  // otherwise.
  const [isRemoving, setRemoving] = useState(false);
  const reasonRef = useRef<HTMLTextAreaElement>(null);
  const edit = (changes: Partial<FeeRow>) => setDraft((current) => ({ ...current, ...changes }));

  function title() {
    if (!fee) return t("tripFlow.addFee");
    return isRemoving ? t("commercial.removeFee") : t("commercial.editFee", { name: fee.title });
  }

  return (
    <OperationDialog
      workspaceId={workspaceId}
      title={title()}
      label={t(isRemoving ? "commercial.removeFee" : "commercial.saveFee")}
      invalidHint={t("workspaceOps.invalidValues")}
      blocked={isRemoving ? !reason.trim() : isFeeIncomplete(draft)}
      save={(requestId) =>
        sendOperation(workspaceId, basis, {
          requestId,
          action: "save-fee",
          // Exactly one of fee and removeId is filled. For an existing fee draft.key is its record
          // id, set by openingFee, which is why it can name the fee to remove. The removal button
          // isn't offered for a new fee, whose key is only a random UUID.
          values: () => ({
            setupRevision: basis.setup?.revision,
            fee: isRemoving ? null : feeToSend(t, draft, due),
            removeId: isRemoving ? draft.key : null,
            reason,
          }),
        })
      }
      renew={renew}
      onSaved={saved}
      close={close}
      footerAction={
        fee &&
        !isRemoving && (
          <Button
            variant="danger"
            onClick={() => {
              // This button disappears with the change, so focus moves to the reason, which is now
              // required. The text area is rendered in both modes under the same key, so its ref
              // already points to the element that stays.
              setRemoving(true);
              reasonRef.current?.focus();
            }}
          >
            {t("commercial.removeFee")}
          </Button>
        )
      }
    >
      {isRemoving ? (
        <p>{t("commercial.removeHint", { name: fee?.title })}</p>
      ) : (
        <FeeFields
          model={model}
          fee={draft}
          currency={currency}
          due={due}
          documentName={document?.name}
          onEdit={edit}
          onDue={setDue}
        />
      )}
      <TextArea
        key="reason"
        ref={reasonRef}
        label={t(isRemoving ? "commercial.reasonRequired" : "commercial.reason")}
        span="full"
        rows={2}
        maxLength={MAX_REASON_LENGTH}
        required={isRemoving}
        value={reason}
        onChange={({ target }) => setReason(target.value)}
      />
    </OperationDialog>
  );
}
