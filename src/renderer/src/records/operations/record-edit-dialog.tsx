import type { TextKey } from "@shared/i18n/translate";
import type { ZolEntity } from "@shared/records/zol-model";
import type { EditInput } from "@shared/records/zol-operations";
import type { ZolRecord } from "@shared/records/zol-record";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { own } from "../display-value";
import { useFreshZolRead } from "../use-zol-read";
import { ZolErrorMessage } from "../zol-error-message";
import { EditedField } from "./edited-field";
import { OperationDialog } from "./operation-dialog";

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
  close(): void;
}

/** Changes one record, built on the revision and the model that were current when it opened. */
export function RecordEditDialog({ workspaceId, entity, record, action, close }: RecordEditDialogProps) {
  const { t } = useTranslation();
  const [{ reference, revision }] = useState(record);
  const [values, setValues] = useState<EditInput["values"]>({});
  const model = useFreshZolRead(workspaceId, "edit-model", () => oruDesktop.zol.model(workspaceId));
  const [modelDigest, setModelDigest] = useState<string>();
  if (!modelDigest && model.value) setModelDigest(model.value.modelDigest);

  const relationshipKey = RELATIONSHIP_LABELS[action];
  const relationshipLabel = relationshipKey && t(relationshipKey);

  return (
    <OperationDialog
      title={relationshipLabel ?? t("workspaceOps.editRecord", { name: record.title })}
      hint={t(relationshipLabel ? "workspaceOps.removeHint" : "workspaceOps.editHint")}
      label={relationshipLabel}
      conflictHint={t("zol.correctionConflict")}
      invalidHint={t("workspaceContent.errors.invalid")}
      close={close}
      save={async (requestId) =>
        modelDigest
          ? oruDesktop.zol.edit(workspaceId, { requestId, modelDigest, reference, revision, action, values })
          : { ok: false, error: "unavailable", definitive: false }
      }
    >
      {model.error && <ZolErrorMessage error={model.error} />}
      {action === "update" &&
        entity.editing?.fields.map((key) => {
          const field = own(entity.fields, key);
          return (
            field && (
              <EditedField
                key={key}
                field={field}
                value={own(values, key) ?? own(record.values, key)}
                onChange={(value) => setValues({ ...values, [key]: value })}
              />
            )
          );
        })}
    </OperationDialog>
  );
}
