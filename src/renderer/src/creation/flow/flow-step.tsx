import { Disclosure } from "@renderer/kit/disclosure";
import { Fields } from "@renderer/kit/fields";
import { own } from "@renderer/records/display-value";
import { validFeePreset } from "@shared/records/trip-creation";
import type { CreateFlowInput, CreationFlow, CreationStep } from "@shared/records/zol-create-flow";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import { useTranslation } from "react-i18next";
import { DateRangeField } from "../pickers/date-range-field";
import { tripDateTexts } from "./date-texts";
import { FlowFields } from "./flow-fields";
import { handlerOf, maxLegsOf, routeLegsOf } from "./flow-validation";
import { RelatedRows } from "./related-rows";
import { CreationOperationFields } from "./rows/creation-operation-fields";

const TRIP_DATES = ["start_date", "end_date"];

interface FlowStepProps {
  workspaceId: string;
  model: ZolModel;
  entity: ZolEntity;
  flow: CreationFlow;
  step: CreationStep;
  input: CreateFlowInput;
  edit(change: (input: CreateFlowInput) => CreateFlowInput): void;
}

/** The content of one step. */
export function FlowStep({ workspaceId, model, entity, flow, step, input, edit }: FlowStepProps) {
  const { t } = useTranslation();
  const place = { workspaceId, model };
  const { id } = step;
  if (step.kind === "related")
    return (
      <RelatedRows
        {...place}
        step={step}
        rows={input.related[id] ?? []}
        change={(rows) => edit((current) => ({ ...current, related: { ...current.related, [id]: rows } }))}
      />
    );

  const handler = handlerOf(step);
  const fields = (keys: string[]) => (
    <FlowFields
      {...place}
      entity={entity}
      fields={keys}
      values={input.values}
      prefix={input.requestId}
      change={(key, value) =>
        edit((current) => ({ ...current, values: { ...current.values, [key]: value } }))
      }
    />
  );
  const rows = handler && (
    <CreationOperationFields
      {...place}
      key={id}
      handler={handler}
      maxLegs={maxLegsOf(step)}
      rows={input.operations?.[id] ?? []}
      input={input}
      legs={routeLegsOf(flow, input)}
      presets={presetsOf(step)}
      change={(next) =>
        edit((current) => ({ ...current, operations: { ...current.operations, [id]: next } }))
      }
    />
  );
  if (handler !== "trip-route")
    return (
      <>
        {fields(step.fields)}
        {rows}
      </>
    );

  const isRequired = (key: string) => own(entity.fields, key)?.required === true;
  const plainFields = step.fields.filter((key) => !TRIP_DATES.includes(key));
  const optionalFields = plainFields.filter((key) => !isRequired(key));
  return (
    <>
      {fields(plainFields.filter(isRequired))}
      {step.fields.includes("start_date") && <TripDates values={input.values} edit={edit} />}
      {rows}
      {optionalFields.length > 0 && (
        <Disclosure title={t("tripFlow.optionalDetails")}>
          <Fields className="pt-3">{fields(optionalFields)}</Fields>
        </Disclosure>
      )}
    </>
  );
}

function presetsOf(step: CreationStep) {
  const presets = step.kind === "operation" && step.presets;
  return Array.isArray(presets) ? presets.filter(validFeePreset) : [];
}

function TripDates({ values, edit }: Pick<CreateFlowInput, "values"> & Pick<FlowStepProps, "edit">) {
  const { t, i18n } = useTranslation();
  const start = String(values.start_date ?? "");
  const end = String(values.end_date ?? "");
  return (
    <DateRangeField
      label={t("tripFlow.tripDates")}
      value={{ start, end }}
      onChange={(range) =>
        edit((current) => ({
          ...current,
          values: { ...current.values, start_date: range.start, end_date: range.end },
        }))
      }
      copy={tripDateTexts(t)}
      locale={i18n.language}
      requiredStart
      error={start && end && end < start ? t("tripFlow.tripDateOrder") : null}
    />
  );
}
