/*
 * Renders the edit form for one provider row and for the models inside it. No component here keeps
 * edits of its own: each control shows a value from its props and reports a partial change, which
 * the owner has to merge and pass down again. A model's change travels up in two steps: ModelBlock
 * reports the fields that changed, and ProviderBlock merges them into a copy of the models list,
 * which it reports as a change of the row. Text goes up as it is typed, so a half-finished row is
 * a normal state here.
 */
import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { Field } from "@renderer/kit/field";
import { onFirstClick } from "@renderer/kit/first-click";
import { IconButton } from "@renderer/kit/icon-button";
import { onAdd } from "@renderer/kit/on-add";
import { Select } from "@renderer/kit/select";
import { type ModelConfig, withImageInput } from "@shared/models/models-config";
import { API_OPTIONS, NEW_MODEL, type ProviderRow } from "@shared/models/provider-rows";
import { Plus, Trash2 } from "lucide-react";
import { useTranslation } from "react-i18next";

/**
 * What both blocks ask of their owner. onChange carries only the changed fields, so the receiver
 * must merge them into the value it holds. A field that is present but undefined is a change too:
 * it was emptied.
 */
interface BlockProps<Value> {
  onChange(change: Partial<Value>): void;
  onRemove(): void;
}

interface TextFieldProps {
  /** Placeholder and name in one: the fields are called what the file calls them. */
  name: string;
  value: string | undefined;
  type?: "password";
  onChange(value: string): void;
}

/**
 * A missing value is shown as an empty string, which keeps the input controlled from the first
 * render. Typing passes the text on untouched, since trimming at each key would swallow the blank
 * between two words. Leaving the field with " abc " reports "abc"; a value that is empty or
 * already trimmed reports nothing and so makes no edit.
 */
function TextField({ name, value, type, onChange }: TextFieldProps) {
  return (
    <Field
      short
      className="fill"
      type={type}
      spellCheck={false}
      aria-label={name}
      placeholder={name}
      value={value ?? ""}
      onChange={(event) => onChange(event.target.value)}
      // A blank that was copied along can't be seen here, and no address or key works with it.
      onBlur={() => value && value !== value.trim() && onChange(value.trim())}
    />
  );
}

export function ProviderBlock({ row, onChange, onRemove }: BlockProps<ProviderRow> & { row: ProviderRow }) {
  const { t } = useTranslation();
  const { key, baseUrl, api = "", apiKey, compat, models } = row;
  // A kind that the list lacks, or none, is shown as it is until the user picks one.
  const apiKinds = [...new Set([...API_OPTIONS, api])].map((value) => ({ value, label: value || "—" }));
  // Models are keyed by position, because an id can be empty or doubled while it is typed, and a
  // key that changed with each letter would remount the block and lose the focus. The list is
  // copied by with and toSpliced, so the incoming row is not mutated, and compat is spread so that
  // the checkbox keeps its other entries.
  return (
    <fieldset aria-label={key} className="grid min-w-0 gap-2 rounded-(--round-card) border border-border p-3">
      <div className="lineup">
        <TextField
          name={t("customModels.providerKeyPlaceholder")}
          value={key}
          onChange={(key) => onChange({ key })}
        />
        <IconButton
          icon={Trash2}
          label={t("customModels.removeProviderTitle")}
          onClick={onFirstClick(onRemove)}
        />
      </div>
      <div className="lineup">
        <TextField
          name={t("customModels.baseUrlPlaceholder")}
          value={baseUrl}
          onChange={(baseUrl) => onChange({ baseUrl })}
        />
        <Select
          short
          aria-label={t("customModels.apiKindLabel")}
          value={api}
          options={apiKinds}
          onChange={(api) => onChange({ api })}
        />
      </div>
      <Checkbox
        className="justify-self-start"
        label={t("customModels.supportsReasoningEffortLabel")}
        checked={compat?.supportsReasoningEffort === true}
        onChange={(supportsReasoningEffort) => onChange({ compat: { ...compat, supportsReasoningEffort } })}
      />
      <TextField
        type="password"
        name={t("customModels.apiKeyPlaceholder")}
        value={apiKey}
        onChange={(apiKey) => onChange({ apiKey })}
      />
      {models.map((model, index) => (
        <ModelBlock
          key={index}
          model={model}
          onChange={(change) => onChange({ models: models.with(index, { ...model, ...change }) })}
          onRemove={() => onChange({ models: models.toSpliced(index, 1) })}
        />
      ))}
      <Button
        variant="bare"
        size="short"
        icon={Plus}
        className="justify-self-start"
        onClick={onAdd(() => onChange({ models: [...models, NEW_MODEL] }))}
      >
        {t("customModels.addModelButton")}
      </Button>
    </fieldset>
  );
}

/** Tokens are whole, so a point parts thousands, but for the one of "1.5m". What is no number isn't saved. */
function tokensIn({ value, validity }: HTMLInputElement): number | undefined {
  // The point goes only if exactly three digits follow it up to the end: "128.000" gives 128000,
  // while "1.5" stays 1.5.
  if (value) return Number(value.replace(/\.(?=\d{3}$)/, ""));
  // A number input reports an empty value both when it is blank and when its text is no number;
  // badInput tells the two apart. Blank gives undefined, which clears the field, and unreadable
  // text gives NaN, so it isn't taken for a cleared one.
  return validity.badInput ? Number.NaN : undefined;
}

/** An emptied field stays in the model without a value, which is what takes it out of the file. */
function ModelBlock({ model, onChange, onRemove }: BlockProps<ModelConfig> & { model: ModelConfig }) {
  const { t } = useTranslation();
  // Anything but a list counts as not stated: the vision box is then unticked, and withImageInput
  // starts from undefined.
  const input = Array.isArray(model.input) ? model.input : undefined;

  // Called as a function and not used as a component, since a component declared during render is
  // a new type each time and would lose the focus at each key. NaN is shown as "", which is also
  // what the input reports for unreadable text.
  const numberField = (field: "contextWindow" | "maxTokens") => (
    // biome-ignore lint/a11y/noLabelWithoutControl: the field is an input
    <label className="lineup">
      <span className="quiet">{t(`customModels.${field}Label`)}</span>
      <Field
        short
        className="w-26"
        type="number"
        data-unit="tokens"
        value={Number.isNaN(model[field]) ? "" : (model[field] ?? "")}
        onChange={({ target }) => onChange({ [field]: tokensIn(target) })}
      />
    </label>
  );

  // An emptied name is reported as undefined, while an emptied id stays an empty string, so the
  // model keeps its id field.
  return (
    <fieldset aria-label={model.id} className="mt-1 grid min-w-0 gap-2 border-border border-t pt-3">
      <div className="lineup">
        <TextField
          name={t("customModels.modelIdPlaceholder")}
          value={model.id}
          onChange={(id) => onChange({ id })}
        />
        <TextField
          name={t("customModels.modelNamePlaceholder")}
          value={model.name}
          onChange={(name) => onChange({ name: name || undefined })}
        />
        <IconButton
          icon={Trash2}
          label={t("customModels.removeModelTitle")}
          onClick={onFirstClick(onRemove)}
        />
      </div>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
        {numberField("contextWindow")}
        {numberField("maxTokens")}
        <Checkbox
          label={t("customModels.reasoningLabel")}
          checked={model.reasoning === true}
          onChange={(reasoning) => onChange({ reasoning })}
        />
        <Checkbox
          label={t("customModels.visionLabel")}
          checked={input?.includes("image") ?? false}
          onChange={(enabled) => onChange({ input: withImageInput(input, enabled) })}
        />
      </div>
    </fieldset>
  );
}
