import { Checkbox } from "@renderer/kit/checkbox";
import { Field, Labelled, TextArea } from "@renderer/kit/field";
import { SelectField } from "@renderer/kit/select-field";
import type { ZolField, ZolModel } from "@shared/records/zol-model";
import { useTranslation } from "react-i18next";
import { AmountField } from "./amount-field";
import { ReferencePicker } from "./pickers/reference-picker";

const MAX_TEXT_LENGTH = 10_000;

const INPUT_TYPES: Record<string, string> = {
  date: "date",
  datetime: "datetime-local",
  integer: "number",
  number: "number",
};

interface RecordFieldProps {
  id: string;
  workspaceId: string;
  model: ZolModel;
  field: ZolField;
  value: unknown;
  /** Numbers and days come as the text that was typed; a chosen record as its id, with its title. */
  onChange(value: string | boolean, title?: string): void;
  /** Whether a record that is missing can be created from here; by default it can. */
  allowCreate?: boolean;
  /** For a text that is an address. */
  email?: boolean;
  /** Of an amount. */
  currency: string;
  /** Of a day. */
  min?: string;
  /** It has to be filled in for now, though the model asks for it only where nothing else does instead. */
  needed?: boolean;
}

/** The control for one field of a new record, by the field's type. */
export function RecordField({
  id,
  workspaceId,
  model,
  field,
  value,
  onChange,
  allowCreate,
  email,
  currency,
  min,
  needed = false,
}: RecordFieldProps) {
  const { t } = useTranslation();
  const { type, label, options } = field;
  const required = field.required === true;
  const caption = { id, label, starred: required };
  const text = String(value ?? "");

  if (type === "ref")
    return (
      <Labelled {...caption}>
        {(control) => (
          <ReferencePicker
            {...{ ...control, workspaceId, model, field, allowCreate, onChange }}
            value={text}
          />
        )}
      </Labelled>
    );
  if (type === "status")
    return (
      <SelectField
        {...caption}
        required={required}
        value={text}
        options={[
          { value: "", label: t("zolCreate.chooseOption") },
          ...(options ?? []).map((option) => ({ value: option.key, label: option.label })),
        ]}
        onChange={onChange}
      />
    );
  if (type === "boolean")
    return (
      <Checkbox
        id={id}
        className="self-end py-1.5"
        label={label}
        checked={value === true}
        onChange={onChange}
      />
    );
  const typed = { ...caption, required: required || needed, maxLength: MAX_TEXT_LENGTH, value: text };
  if (type === "textarea")
    return <TextArea {...typed} span="full" rows={3} onChange={({ target }) => onChange(target.value)} />;
  if (type === "money")
    return <AmountField {...typed} currency={currency} onChange={({ target }) => onChange(target.value)} />;
  const inputType = INPUT_TYPES[type] ?? (email ? "email" : "text");
  return (
    <Field
      {...typed}
      type={inputType}
      step={inputType === "number" && type !== "integer" ? "any" : undefined}
      min={min}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}
