import { Field } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { Head } from "@renderer/kit/head";
import { IconButton } from "@renderer/kit/icon-button";
import { SelectField } from "@renderer/kit/select-field";
import { own } from "@renderer/records/display-value";
import { MAX_ROW_TEXT_LENGTH, moneyCents } from "@shared/records/trip-creation";
import type { CreateFlowInput } from "@shared/records/zol-create-flow";
import type { ZolModel } from "@shared/records/zol-model";
import { Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";

/** What every kind of rows is edited in. */
export interface RowsPlace {
  workspaceId: string;
  model: ZolModel;
  /** The whole request: the trip's own values, and the rows of all steps. */
  input: Pick<CreateFlowInput, "values" | "operations">;
}

interface RowFieldsProps {
  id?: string;
  title: string;
  /** Quiet words after the title. */
  note?: string;
  /** More buttons, before the one that removes the row. */
  actions?: ReactNode;
  removeLabel?: string;
  /** It can't be removed. */
  keep?: boolean;
  onRemove(): void;
  children: ReactNode;
}

/** One row of a step, under its own head. */
export function RowFields({
  id,
  title,
  note,
  actions,
  removeLabel,
  keep,
  onRemove,
  children,
}: RowFieldsProps) {
  const { t } = useTranslation();
  return (
    <Fields id={id} data-span="full" aria-label={title}>
      <Head of="group" ruled title={title} note={note}>
        <span className="lineup close">
          {actions}
          <IconButton
            icon={Trash2}
            label={removeLabel ?? t("tripFlow.remove")}
            size="short"
            disabled={keep}
            onClick={onRemove}
          />
        </span>
      </Head>
      {children}
    </Fields>
  );
}

interface RowTextProps {
  label: string;
  type?: "number" | "email" | "tel" | "date" | "time";
  /** What a number counts, where that isn't money. */
  unit?: "hours";
  required?: boolean;
  value: string;
  onChange(value: string): void;
  span?: "short" | "full";
  error?: string | null;
}

/** A text that the row holds as it is typed. */
export function RowText({ type, unit, onChange, ...field }: RowTextProps) {
  return (
    <Field
      {...field}
      starred={field.required}
      type={type}
      data-unit={unit}
      step={type === "number" ? "any" : undefined}
      maxLength={MAX_ROW_TEXT_LENGTH}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}

/** What is charged. It says what keeps the row from being complete. */
export function RowAmount(field: Omit<RowTextProps, "type" | "error">) {
  const { t } = useTranslation();
  const isRefused = field.value !== "" && !moneyCents(field.value);
  return <RowText {...field} type="number" error={isRefused ? t("commercial.amountUnclear") : null} />;
}

interface RowOptionProps {
  label: string;
  model: ZolModel;
  /** Where the model has the options: an entity and its field. */
  of: [entity: string, field: string];
  required?: boolean;
  value: string;
  onChange(value: string): void;
}

export function RowOption({
  label,
  model,
  of: [entityKey, fieldKey],
  required,
  value,
  onChange,
}: RowOptionProps) {
  const { t } = useTranslation();
  const entity = model.entities.find(({ key }) => key === entityKey);
  const options = (entity && own(entity.fields, fieldKey)?.options) ?? [];
  return (
    <SelectField
      label={label}
      starred={required}
      required={required}
      value={value}
      options={[
        { value: "", label: t("zolCreate.chooseOption") },
        ...options.map((option) => ({ value: option.key, label: option.label })),
      ]}
      onChange={onChange}
    />
  );
}
