import { own, valueText } from "@renderer/records/display-value";
import { OperationDialog } from "@renderer/records/operations/operation-dialog";
import { changedTexts } from "@renderer/records/operations/use-basis";
import { useFreshZolRead } from "@renderer/records/use-zol-read";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import { feeCurrency } from "@renderer/travel/money/commercial/fee-money";
import { withNewerLines } from "@renderer/util/with-newer";
import type { TextKey } from "@shared/i18n/translate";
import { joinedLine } from "@shared/matching/joined-line";
import type { WriteReply } from "@shared/records/record-replies";
import { readableTripTitle } from "@shared/records/workspace-experience";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import type { EditInput } from "@shared/records/zol-operations";
import type { ZolRecord } from "@shared/records/zol-record";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { earliestDay } from "../earliest-day";
import { usePersonName } from "../use-person-name";
import { EditedField } from "./edited-field";

export type EditAction = EditInput["action"];

const RELATIONSHIP_LABELS: Partial<Record<EditAction, TextKey>> = {
  remove: "workspaceOps.removeLink",
  restore: "workspaceOps.restoreLink",
};

interface RecordEditDialogProps {
  workspaceId: string;
  entity: ZolEntity;
  record: ZolRecord;
  action: EditAction;
  onSaved(record: ZolRecord): void;
  close(): void;
}

/** Changes one record, built on the revision and the model that were current when it opened. */
export function RecordEditDialog({
  workspaceId,
  entity,
  record,
  action,
  onSaved,
  close,
}: RecordEditDialogProps) {
  const { t, i18n } = useTranslation();
  const [basis, setBasis] = useState(record);
  const { reference, revision } = basis;
  const [values, setValues] = useState<EditInput["values"]>({});
  const nameFor = usePersonName(entity.editing?.fields, own(basis.references, "traveler_id")?.title);
  const read = useFreshZolRead(workspaceId, "edit-model", () => oruDesktop.zol.model(workspaceId));
  const [model, setModel] = useState<ZolModel>();
  if (!model && read.value) setModel(read.value);
  // Days that were wrong before hold up no other change.
  const changesDays = "start_date" in values || "end_date" in values;

  const textsOf = (record: ZolRecord) =>
    Object.fromEntries(
      Object.entries(entity.fields).map(([key, field]) => [field.label, valueText(record, key, field)]),
    );

  /** Both may have added something to a text. */
  function withNewerTexts(typed: EditInput["values"], latest: ZolRecord): EditInput["values"] {
    const fields = Object.entries(typed).map(([key, value]) => {
      const texts = [own(basis.values, key), value, own(latest.values, key)].map((each) =>
        String(each ?? ""),
      );
      const [opened = "", edited = "", newer = ""] = texts;
      const type = own(entity.fields, key)?.type;
      if (type === "textarea") return [key, withNewerLines(opened, edited, newer)];
      return [key, (type === "text" && joinedLine([opened, newer, edited])) || value];
    });
    return Object.fromEntries(fields);
  }

  async function renew() {
    const [reply, newest] = await Promise.all([
      oruDesktop.zol.record(workspaceId, reference),
      oruDesktop.zol.model(workspaceId),
    ]);
    if (!reply.ok || !newest.ok) return [];
    const latest = reply.value.record;
    if (latest.revision === revision && newest.value.modelDigest === model?.modelDigest) return null;
    setBasis(latest);
    setModel(newest.value);
    setValues((typed) => withNewerTexts(typed, latest));
    const typed = { ...basis, values: { ...basis.values, ...values } };
    return changedTexts(textsOf(basis), textsOf(latest), textsOf(typed));
  }

  const relationshipKey = RELATIONSHIP_LABELS[action];
  const relationshipLabel = relationshipKey && t(relationshipKey);

  return (
    <OperationDialog<WriteReply>
      workspaceId={workspaceId}
      title={
        relationshipLabel ??
        t("workspaceOps.editRecord", { name: readableTripTitle(record, i18n.resolvedLanguage) })
      }
      hint={t(relationshipLabel ? "workspaceOps.removeHint" : "workspaceOps.editHint")}
      label={relationshipLabel}
      blocked={!model}
      conflictHint={t("zol.correctionConflict")}
      invalidHint={t("workspaceOps.invalidValues")}
      renew={renew}
      onSaved={(reply) => onSaved(reply.record)}
      close={close}
      save={async (requestId) =>
        model
          ? oruDesktop.zol.edit(workspaceId, {
              requestId,
              modelDigest: model.modelDigest,
              reference,
              revision,
              action,
              values,
            })
          : { ok: false, error: "unavailable", definitive: false }
      }
    >
      {read.error && <ZolErrorMessage error={read.error} />}
      {action === "update" &&
        entity.editing?.fields.map((key) => {
          const field = own(entity.fields, key);
          return (
            field && (
              <EditedField
                key={key}
                workspaceId={workspaceId}
                model={model}
                field={field}
                min={changesDays ? earliestDay(key, { ...basis.values, ...values }) : undefined}
                value={own(values, key) ?? own(basis.values, key)}
                saved={own(basis.values, key)}
                currency={feeCurrency({ ...basis.values, ...values }, model?.currency)}
                onChange={(value, title) => {
                  const named = nameFor(key, title, values.name ?? basis.values.name);
                  setValues({ ...values, [key]: value, ...named });
                }}
              />
            )
          );
        })}
    </OperationDialog>
  );
}
