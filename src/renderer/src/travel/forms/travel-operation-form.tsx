import { Field, TextArea } from "@renderer/kit/field";
import { SelectField } from "@renderer/kit/select-field";
import { OperationDialog } from "@renderer/records/operations/operation-dialog";
import { sendOperation } from "@renderer/records/operations/send-operation";
import { useBasis } from "@renderer/records/operations/use-basis";
import type { ZolModel } from "@shared/records/zol-model";
import type { TravelOperationsState } from "@shared/records/zol-operations";
import { isUnclearAmount } from "@shared/travel/travel-values";
import { useTranslation } from "react-i18next";
import { CurrencyField } from "./currency-field";
import { FormSubject } from "./form-subject";
import type { TravelFormValues, TravelOperationField, TravelOperationSpec } from "./travel-operation-spec";

const MAX_LINE = 1_000;
const MAX_LAST_FOUR = 4;

interface TravelOperationFormProps {
  workspaceId: string;
  model: ZolModel;
  /** Written against as it was when the form opened, and shown as it is now. */
  state: TravelOperationsState;
  spec: TravelOperationSpec;
  close(): void;
  /** After it was saved. */
  refresh(): void;
}

/** The dialog of every change that a `TravelOperationSpec` describes. */
export function TravelOperationForm({
  workspaceId,
  model,
  state,
  spec: opened,
  close,
  refresh,
}: TravelOperationFormProps) {
  const { t } = useTranslation();
  const specOn = ({ data }: TravelOperationsState) => opened.remade?.(data.operations.records) ?? opened;
  const {
    basis,
    renew,
    fields: values,
    setFields: setValues,
  } = useBasis(workspaceId, state, {
    model,
    fieldsOf: (state): TravelFormValues => specOn(state).initial ?? {},
    textsOf: (values, state) =>
      Object.fromEntries(specOn(state).fields.map((field) => [field.label, textIn(field, values)])),
    longTexts: opened.fields.filter(({ type }) => type === "textarea").map(({ key }) => key),
  });
  const spec = specOn(basis);

  return (
    <OperationDialog
      workspaceId={workspaceId}
      title={spec.title}
      hint={spec.hint}
      label={t("zolCreate.createRecord")}
      invalidHint={spec.invalidHint?.(values, basis.data.operations) ?? t("workspaceOps.invalidValues")}
      blocked={spec.fields.some(({ key, required }) => required && !values[key]?.trim())}
      save={(requestId) =>
        sendOperation(workspaceId, basis, {
          requestId,
          action: spec.action,
          values: () => (spec.build ? spec.build(values) : { ...values, ...spec.extra }),
        })
      }
      renew={renew}
      onSaved={refresh}
      close={close}
    >
      {spec.subject && <FormSubject {...spec.subject(state.data.operations)} />}
      {spec.fields.map((field) => (
        <SpecField
          key={field.key}
          field={field}
          values={values}
          onChange={(value) =>
            setValues((entered) => ({ ...entered, ...field.brings?.(value, entered), [field.key]: value }))
          }
        />
      ))}
    </OperationDialog>
  );
}

const textIn = ({ key, options }: TravelOperationField, { [key]: value = "" }: TravelFormValues): string =>
  options?.find((option) => option.value === value)?.label ?? value;

interface SpecFieldProps {
  field: TravelOperationField;
  values: TravelFormValues;
  onChange(value: string): void;
}

function SpecField({ field, values, onChange }: SpecFieldProps) {
  const { t } = useTranslation();
  const { key, label, type, required, options = [], unit, min, max, step, hint } = field;
  const value = values[key] ?? "";
  const caption = { label, hint, starred: required };
  if (type === "select") {
    return (
      <SelectField
        {...caption}
        required={required}
        value={value}
        options={[{ value: "", label: t("travelOps.choose") }, ...options]}
        onChange={onChange}
      />
    );
  }
  if (type === "textarea") {
    return (
      <TextArea
        {...caption}
        span="full"
        rows={3}
        required={required}
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
    );
  }
  if (key === "currency") return <CurrencyField {...caption} value={value} onChange={onChange} />;
  const isAmount = typeof step === "function";
  // The words ask for an amount above 0, which a correction's difference needn't be.
  const isUnclear = isAmount && Number(value) > 0 && isUnclearAmount(value, step(values));
  return (
    <Field
      {...caption}
      error={isUnclear ? t("commercial.amountUnclear") : null}
      type={type ?? "text"}
      data-unit={unit}
      min={min}
      max={max}
      step={isAmount ? step(values) : step}
      maxLength={key === "last_four" ? MAX_LAST_FOUR : MAX_LINE}
      required={required}
      madeUp={field.isMadeUp?.(values)}
      value={value}
      onChange={(event) => onChange(event.target.value)}
    />
  );
}
