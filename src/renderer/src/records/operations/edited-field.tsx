import { Checkbox } from "@renderer/kit/checkbox";
import { Field, TextArea } from "@renderer/kit/field";
import { SelectField } from "@renderer/kit/select-field";
import type { ZolField } from "@shared/records/zol-model";
import { useTranslation } from "react-i18next";

const MAX_TEXT_LENGTH = 10_000;

const INPUT_TYPES: Record<string, string> = { date: "date", integer: "number", number: "number" };

interface EditedFieldProps {
  field: ZolField;
  value: unknown;
  /** Numbers and days too come as the text that was typed. */
  onChange(value: string | boolean): void;
}

/** The control for one field of a record, by the field's type. */
export function EditedField({
  field: { type, label, options, required },
  value,
  onChange,
}: EditedFieldProps) {
  const { t } = useTranslation();
  const text = String(value ?? "");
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
  return (
    <Field
      label={label}
      type={INPUT_TYPES[type] ?? "text"}
      step={type === "number" ? "any" : undefined}
      required={required === true}
      value={text}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}
