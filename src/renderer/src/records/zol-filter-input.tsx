/*
 * Draws the input for one filter of a saved view, picked by the type of the field. Periods have
 * two date inputs, while records and fixed options share a select whose empty choice removes the
 * filter. No input keeps the filter itself: each shows the value it is given and reports a
 * replacement through change. The record filter adds a search, which queries the entity's records
 * and fills the select with what it finds.
 */
import { Field, Labelled } from "@renderer/kit/field";
import { Select } from "@renderer/kit/select";
import { useUnchosenSearch } from "@renderer/util/use-unchosen-search";
import type { ZolFilters } from "@shared/content/saved-views";
import type { ZolField, ZolModel } from "@shared/records/zol-model";
import { Search } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import { useZolRead } from "./use-zol-read";
import { ZolErrorMessage } from "./zol-error-message";

/**
 * The most records that one search offers in the select. Narrowing the search brings up others.
 */
const MAX_CANDIDATES = 100;

type Filter = ZolFilters[string];

interface ZolFilterInputProps {
  workspaceId: string;
  model: ZolModel;
  field: ZolField;
  value?: Filter;
  /** Called with nothing to remove the filter. */
  change(value?: Filter): void;
}

/** What a saved view asks of one field: a period, a status or a record. */
export function ZolFilterInput({ workspaceId, model, field, value, change }: ZolFilterInputProps) {
  if (field.type === "date" || field.type === "datetime")
    return <PeriodFilter field={field} value={value} change={change} />;
  // A reference that names no entity can't be searched, so it falls through to the plain choice
  // below.
  if (field.type === "ref" && field.entity)
    return (
      <RecordFilter
        workspaceId={workspaceId}
        model={model}
        field={field}
        entity={field.entity}
        value={value}
        change={change}
      />
    );
  // A field without options leaves only the choice of any value.
  const options = field.options?.map(({ key, label }) => ({ value: key, label })) ?? [];
  return <ChoiceFilter label={field.label} options={options} value={value} change={change} />;
}

type FilterProps = Pick<ZolFilterInputProps, "value" | "change">;

function PeriodFilter({ field, value, change }: FilterProps & { field: ZolField }) {
  const { t } = useTranslation();
  // A filter may also be a string or absent, and then both ends start empty. The null test has to
  // come before "in", which throws on null.
  const isPeriod = typeof value === "object" && value !== null && "from" in value;
  const { from, to } = isPeriod ? value : { from: "", to: "" };
  const type = field.type === "date" ? "date" : "datetime-local";

  // Lays the edited end over the other one. A period open at one end is kept, with an empty string
  // for the missing side; once both are empty, the filter is removed instead of staying as an
  // empty period.
  function edit(side: { from?: string; to?: string }) {
    const period = { op: "between" as const, from, to, ...side };
    change(period.from || period.to ? period : undefined);
  }

  return (
    <fieldset data-span="full">
      <legend className="label">{field.label}</legend>
      <div className="grid grid-cols-2 gap-4">
        <Field
          type={type}
          aria-label={`${field.label} ${t("zol.dateFrom")}`}
          hint={t("zol.dateFrom")}
          value={from}
          onChange={({ target }) => edit({ from: target.value })}
        />
        <Field
          type={type}
          aria-label={`${field.label} ${t("zol.dateTo")}`}
          hint={t("zol.dateTo")}
          value={to}
          onChange={({ target }) => edit({ to: target.value })}
        />
      </div>
    </fieldset>
  );
}

interface ChoiceFilterProps extends FilterProps {
  label: string;
  options: { value: string; label: string }[];
  /** Between the label and the choice. */
  search?: ReactNode;
}

/**
 * A value that isn't a string, such as a period, shows as any value. The select has no empty
 * result of its own, so its "" is turned into undefined, which is what removes a filter.
 */
function ChoiceFilter({ label, options, search, value, change }: ChoiceFilterProps) {
  const { t } = useTranslation();
  return (
    <Labelled label={label}>
      {(control) => (
        <div className="grid gap-2">
          {search}
          <Select
            {...control}
            value={typeof value === "string" ? value : ""}
            options={[{ value: "", label: t("zol.anyValue") }, ...options]}
            onChange={(chosen) => change(chosen || undefined)}
          />
        </div>
      )}
    </Labelled>
  );
}

interface RecordFilterProps extends Omit<ZolFilterInputProps, "field"> {
  field: ZolField;
  /** Of the records to choose from. */
  entity: string;
}

function RecordFilter({ workspaceId, model, field, entity, value, change }: RecordFilterProps) {
  const { t } = useTranslation();
  const [search, setSearch] = useState("");
  // While isUnchosen holds, the search field gets a validity message, which keeps the browser from
  // submitting the form around it. The ref callback that sets it is a new function on each render,
  // so React runs it again and the message follows the state; it is also called with null, hence
  // the optional call.
  const { isUnchosen, noteSearch, ...asking } = useUnchosenSearch();
  const { modelDigest } = model;
  // The key names what the query depends on besides the workspace. A part left out of it could
  // leave the rows of an earlier search standing.
  const read = useZolRead(workspaceId, JSON.stringify([entity, search, modelDigest]), () =>
    oruDesktop.zol.query(workspaceId, {
      queryId: `${entity}:all`,
      modelDigest,
      search,
      limit: MAX_CANDIDATES,
    }),
  );
  // The filter holds the record's id and the title is only for display, so renaming a record
  // doesn't change the filter.
  const found =
    read.value?.rows.map(({ reference, title }) => ({ value: reference.recordId, label: title })) ?? [];
  // What was chosen stays in sight while the search shows others.
  const isMissing = typeof value === "string" && !found.some((option) => option.value === value);
  // A chosen record that isn't among the results is put first, labelled with its id because its
  // title isn't known here. With "r7" chosen and "r1" and "r2" found, the options are "r7", "r1",
  // "r2". The same happens before the first results are in.
  return (
    <div>
      <ChoiceFilter
        label={field.label}
        options={isMissing ? [{ value, label: value }, ...found] : found}
        search={
          <Field
            type="search"
            icon={Search}
            aria-label={`${field.label} ${t("zol.search")}`}
            placeholder={t("zol.search")}
            value={search}
            ref={(input) =>
              input?.setCustomValidity(isUnchosen ? t("recordPicker.required", { field: field.label }) : "")
            }
            {...asking}
            onChange={({ target }) => {
              // The text drives the query, while noteSearch tracks whether a search still waits
              // for a choice. Both need each keystroke.
              setSearch(target.value);
              noteSearch(target.value);
            }}
          />
        }
        value={value}
        change={(chosen) => {
          // Choosing settles the search, even when the choice is any value. The text stays in the
          // field and the results stay as they are.
          noteSearch("");
          change(chosen);
        }}
      />
      {read.error && <ZolErrorMessage error={read.error} />}
    </div>
  );
}
