/*
 * Asks for the details of one contract step, sent, signed or a note, and saves them as a
 * `record-contract` operation. The typed draft and the picked files are the dialog's own state;
 * `isContractIncomplete` decides from them whether saving is blocked, and `contractValues` turns
 * them into what is sent. The `kind` is set by the caller and decides the title, which fields are
 * required and whether files can be added.
 */
import { Field, TextArea } from "@renderer/kit/field";
import { Notice } from "@renderer/kit/notice";
import { SelectField } from "@renderer/kit/select-field";
import { OperationDialog } from "@renderer/records/operations/operation-dialog";
import { sendOperation } from "@renderer/records/operations/send-operation";
import { useBasis } from "@renderer/records/operations/use-basis";
import { EvidencePicker } from "@renderer/travel/evidence/evidence-picker";
import type { TextKey } from "@shared/i18n/translate";
import type { EvidenceUpload } from "@shared/records/evidence-files";
import type { ContractEvent } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import type { ZolDocument } from "@shared/records/zol-record";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import {
  type ContractDraft,
  contractValues,
  isContractIncomplete,
  MAX_CONTRACT_NOTE,
  openingContract,
} from "./contract-form";
import { CONTRACT_METHODS } from "./contract-labels";

const TITLES: Record<ContractEvent["kind"], TextKey> = {
  sent: "commercial.recordSent",
  signed: "commercial.saveSigned",
  note: "commercial.addNote",
};

interface ContractDialogProps {
  workspaceId: string;
  data: TripOperationState;
  kind: ContractEvent["kind"];
  close(): void;
  saved(): void;
  /** A document that was filed with the trip. */
  intakeEvidence?: ZolDocument;
}

/** Records what has happened with the contract. It sends and signs nothing. */
export function ContractDialog({
  workspaceId,
  data,
  kind,
  close,
  saved,
  intakeEvidence,
}: ContractDialogProps) {
  const { t } = useTranslation();
  // The same basis goes with the operation and gives the evidence picker its reference. `renew` is
  // handed to `OperationDialog`, which decides when to call it.
  const { basis, renew } = useBasis(workspaceId, data);
  // The function runs on the first render only, so a later change of `intakeEvidence` doesn't
  // overwrite what the user has typed.
  const [draft, setDraft] = useState(() => openingContract(intakeEvidence));
  const [files, setFiles] = useState<EvidenceUpload[]>([]);
  // Set by the evidence picker while it is busy. Saving waits for it, or the step could be sent
  // without a file that is still being added.
  const [choosingFiles, setChoosingFiles] = useState(false);
  // Merges into the current draft rather than the one of this render, so that quick edits of two
  // fields don't undo each other.
  const edit = (changes: Partial<ContractDraft>) => setDraft((current) => ({ ...current, ...changes }));

  return (
    <OperationDialog
      workspaceId={workspaceId}
      title={t(TITLES[kind])}
      hint={t("commercial.recordOnly")}
      label={t("commercial.save")}
      invalidHint={t("workspaceOps.invalidValues")}
      blocked={choosingFiles || isContractIncomplete(kind, draft, files, intakeEvidence)}
      save={(requestId) =>
        sendOperation(workspaceId, basis, {
          requestId,
          action: "record-contract",
          // Made only when the values are called for. `contractValues` throws on an empty time, so
          // the `blocked` check above, which refuses one, has to stay. For a note `files` is still
          // empty, because the picker isn't shown.
          values: () => contractValues(kind, draft, files, intakeEvidence),
        })
      }
      renew={renew}
      onSaved={saved}
      close={close}
    >
      {intakeEvidence && (
        <Notice variant="plain" slim>
          {`${intakeEvidence.name} · ${t("intake.existingEvidence")}`}
        </Notice>
      )}
      <Field
        label={t("commercial.when")}
        type="datetime-local"
        required
        value={draft.when}
        onChange={({ target }) => edit({ when: target.value })}
      />
      <SelectField
        label={t("commercial.method")}
        value={draft.method}
        options={Object.entries(CONTRACT_METHODS).map(([method, label]) => ({
          value: method as ContractEvent["method"],
          label: t(label),
        }))}
        onChange={(method) => edit({ method })}
      />
      <Field
        label={t("commercial.messageLink")}
        span="full"
        type="url"
        placeholder="https://…"
        required={kind === "sent" && draft.method === "email"}
        value={draft.link}
        onChange={({ target }) => edit({ link: target.value })}
      />
      <TextArea
        label={t("commercial.note")}
        span="full"
        rows={2}
        maxLength={MAX_CONTRACT_NOTE}
        required={kind === "note"}
        value={draft.note}
        onChange={({ target }) => edit({ note: target.value })}
      />
      {kind !== "note" && (
        <>
          <p>{t(kind === "signed" ? "commercial.signedRequired" : "commercial.attachOptional")}</p>
          <EvidencePicker
            workspaceId={workspaceId}
            reference={basis.reference}
            context="contract"
            files={files}
            onChange={setFiles}
            onBusy={setChoosingFiles}
          />
        </>
      )}
    </OperationDialog>
  );
}
