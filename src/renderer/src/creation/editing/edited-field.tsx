/*
 * Picks the control for one record field and brings its value into the form that control needs.
 * The type is tested branch by branch, and whatever matches none ends in the plain input at the
 * bottom. The component keeps no state: the value comes from the parent, and each edit goes back
 * through `onChange`.
 */
import { Checkbox } from "@renderer/kit/checkbox";
import { Field, Labelled, TextArea } from "@renderer/kit/field";
import { SelectField } from "@renderer/kit/select-field";
import type { ZolField, ZolModel } from "@shared/records/zol-model";
import { useTranslation } from "react-i18next";
import { AmountField } from "../amount-field";
import { ReferencePicker } from "../pickers/reference-picker";

const MAX_TEXT_LENGTH = 10_000;

/**
 * A type that is not listed here, and has no branch of its own below, becomes a text input.
 */
const INPUT_TYPES: Record<string, string> = {
  date: "date",
  integer: "number",
  number: "number",
};

interface EditedFieldProps {
  workspaceId: string;
  /** Still being read at first. */
  model: ZolModel | undefined;
  field: ZolField;
  value: unknown;
  /** What the record has. */
  saved: unknown;
  /** Of an amount. */
  currency: string;
  /** Of a day. */
  min?: string;
  /** Numbers and days too come as the text that was typed, and a chosen record as its id, with its title. */
  onChange(value: string | boolean, title?: string): void;
}

/** The control for one field of a record, by the field's type. */
export function EditedField({
  workspaceId,
  model,
  field,
  value,
  saved,
  currency,
  min,
  onChange,
}: EditedFieldProps) {
  const { t } = useTranslation();
  const { type, label, options, required } = field;
  // Null and undefined become empty text, so the inputs stay controlled; 0 stays `0` and does not
  // vanish.
  const text = String(value ?? "");
  // The picker needs the model, so until that is there the field renders nothing, not even its
  // label.
  if (type === "ref")
    return (
      model && (
        <Labelled label={label}>
          {(control) => (
            <ReferencePicker {...{ ...control, workspaceId, model, field, onChange }} value={text} />
          )}
        </Labelled>
      )
    );
  // Only a real `true` ticks the box; null, undefined or the text `true` leave it clear.
  if (type === "boolean")
    return <Checkbox className="self-end" label={label} checked={value === true} onChange={onChange} />;
  if (type === "textarea")
    return (
      <TextArea
        label={label}
        span="full"
        rows={3}
        maxLength={MAX_TEXT_LENGTH}
        value={text}
        onChange={({ target }) => onChange(target.value)}
      />
    );
  // The option put first has the empty value, so a record without a status shows as unspecified
  // and the user can go back to that.
  if (type === "status")
    return (
      <SelectField
        label={label}
        value={text}
        options={[
          { value: "", label: t("workspaceOps.unspecified") },
          ...(options ?? []).map((option) => ({ value: option.key, label: option.label })),
        ]}
        onChange={onChange}
      />
    );
  // `AmountField` compares value and saved strictly, so both must be text. A saved number 120
  // would differ from the text `120`, and an untouched amount could then be refused.
  if (type === "money")
    return (
      <AmountField
        label={label}
        required={required === true}
        value={text}
        saved={String(saved ?? "")}
        currency={currency}
        onChange={({ target }) => onChange(target.value)}
      />
    );
  // With `any` a number may have decimals. An integer gets no step, so the browser's default of 1
  // applies: 1.5 passes for a number and is invalid for an integer.
  return (
    <Field
      label={label}
      type={INPUT_TYPES[type] ?? "text"}
      step={type === "number" ? "any" : undefined}
      min={min}
      required={required === true}
      value={text}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}
