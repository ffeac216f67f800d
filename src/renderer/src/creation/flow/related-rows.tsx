/*
 * Shows one block of fields per related row, with buttons that add a new record or a link to an
 * existing one. The component keeps no rows itself: they come in through `rows`, and each edit
 * goes through `editRows` to `change`. The `existingId` of a row decides its form: null shows the
 * fields of a new record, a string shows a picker. The fields of the relationship follow in both
 * cases.
 */
import { Button } from "@renderer/kit/button";
import { Labelled } from "@renderer/kit/field";
import { onAdd } from "@renderer/kit/on-add";
import { Toolbar } from "@renderer/kit/toolbar";
import { editRows } from "@renderer/util/edit-rows";
import { type CreationStep, MAX_RELATED_ROWS, type RelatedRow } from "@shared/records/zol-create-flow";
import type { ZolModel } from "@shared/records/zol-model";
import { Plus } from "lucide-react";
import { useTranslation } from "react-i18next";
import { ReferencePicker } from "../pickers/reference-picker";
import { FlowFields } from "./flow-fields";
import { RowFields } from "./rows/row-fields";

interface RelatedRowsProps {
  workspaceId: string;
  model: ZolModel;
  step: Extract<CreationStep, { kind: "related" }>;
  rows: RelatedRow[];
  change(rows: RelatedRow[]): void;
}

/** The records to create or link together with the main one. */
export function RelatedRows({ workspaceId, model, step, rows, change }: RelatedRowsProps) {
  const { t } = useTranslation();
  // Rows are addressed by key, not by position, so an edit still reaches its row after another one
  // has been removed.
  const { edit, remove, add } = editRows(rows, change);
  const entityOf = (entityKey: string) => model.entities.find(({ key }) => key === entityKey);
  const { relationship } = step;
  const entity = entityOf(step.entity);
  // The label of the model comes first; that of the step stands in when the model does not know
  // the entity.
  const label = entity?.label ?? step.label;
  // Disables both add buttons, as new and linked rows count towards the same limit.
  const isFull = rows.length >= MAX_RELATED_ROWS;
  const place = { workspaceId, model };
  // Null starts a new record and "" a link with nothing picked yet. Both are falsy, so the form
  // must be chosen by comparing with null; a plain truth test would show the fields of a new
  // record for an unpicked link. Until a record is picked, `relatedIssues` reports the row as
  // invalid.
  const addRow = (existingId: string | null) =>
    add({ key: crypto.randomUUID(), existingId, values: {}, relationshipValues: {} });

  return (
    <>
      <p className="quiet">{t("zolFlow.relatedHint")}</p>
      {rows.map((row, index) => {
        const { key, existingId, values, relationshipValues } = row;
        // Counted from the position: when the second of three rows goes, the third is shown as
        // number 2 but keeps its key, and with it the state of its inputs.
        const number = index + 1;
        return (
          <RowFields
            key={key}
            title={t("zolFlow.personNumber", { entity: label, number })}
            removeLabel={t("zolFlow.removeRow", { number })}
            onRemove={() => remove(key)}
          >
            {existingId === null ? (
              <FlowFields
                {...place}
                entity={entity}
                fields={step.fields}
                values={values}
                prefix={key}
                change={(field, value) => edit(key, { values: { ...values, [field]: value } })}
              />
            ) : (
              <Labelled
                label={t("zolFlow.existing", { entity: label })}
                hint={t("zolFlow.existingHint")}
                span="full"
              >
                {(control) => (
                  <ReferencePicker
                    {...control}
                    {...place}
                    field={{ label, entity: step.entity, required: true }}
                    value={existingId}
                    onChange={(id) => edit(key, { existingId: id })}
                    allowCreate={false}
                  />
                )}
              </Labelled>
            )}
            <FlowFields
              {...place}
              entity={entityOf(relationship.entity)}
              fields={relationship.fields}
              values={relationshipValues}
              prefix={`${key}-link`}
              change={(field, value) =>
                edit(key, { relationshipValues: { ...relationshipValues, [field]: value } })
              }
            />
          </RowFields>
        );
      })}
      <Toolbar>
        <Button icon={Plus} disabled={isFull} onClick={onAdd(() => addRow(null))}>
          {t("zolFlow.newRelated", { entity: label })}
        </Button>
        {step.allowExisting && (
          <Button disabled={isFull} onClick={onAdd(() => addRow(""))}>
            {t("zolFlow.linkExisting")}
          </Button>
        )}
      </Toolbar>
    </>
  );
}
