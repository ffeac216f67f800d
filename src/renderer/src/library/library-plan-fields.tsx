import { Field, Labelled, TextArea } from "@renderer/kit/field";
import { Select } from "@renderer/kit/select";
import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import { useTranslation } from "react-i18next";
import { itemKindOptions, MAX_NAME_LENGTH, type PlannedItem } from "./plan-item";

const MAX_TEXT_LENGTH = 8_000;

interface LibraryPlanFieldsProps {
  state: TripOperationState;
  model: ZolModel;
  item: PlannedItem;
  /** Its name in the library. */
  supplier?: string;
  onChange(patch: Partial<PlannedItem>): void;
}

export function LibraryPlanFields({ state, model, item, supplier, onChange }: LibraryPlanFieldsProps) {
  const { t } = useTranslation();
  const route = state.observed.route ?? [];
  return (
    <>
      <Field
        label={t("tripOps.itemName")}
        span="full"
        required
        maxLength={MAX_NAME_LENGTH}
        value={item.name}
        onChange={({ target }) => onChange({ name: target.value })}
      />
      <Labelled label={t("tripFlow.leg")}>
        {(control) => (
          <Select
            {...control}
            value={item.legId}
            options={[
              { value: "", label: t("tripFlow.wholeTrip") },
              ...route.map(({ id, label }) => ({ value: id, label })),
            ]}
            onChange={(legId) => onChange({ legId })}
          />
        )}
      </Labelled>
      <Labelled label={t("tripOps.itemKind")}>
        {(control) => (
          <Select
            {...control}
            value={item.kind}
            options={itemKindOptions(model).map(({ key, label }) => ({ value: key, label }))}
            onChange={(kind) => onChange({ kind })}
          />
        )}
      </Labelled>
      <Field
        type="date"
        label={t("tripOps.newDate")}
        value={item.date}
        onChange={({ target }) => onChange({ date: target.value })}
      />
      <Field
        type="time"
        label={t("tripOps.newTime")}
        value={item.time}
        onChange={({ target }) => onChange({ time: target.value })}
      />
      {item.kind === "lodging" && (
        <Field
          type="date"
          label={t("tripLibrary.departure")}
          min={item.date}
          value={item.endDate}
          onChange={({ target }) => onChange({ endDate: target.value })}
        />
      )}
      <TextArea
        label={t("tripLibrary.description")}
        hint={t("tripLibrary.descriptionHint")}
        span="full"
        rows={3}
        maxLength={MAX_TEXT_LENGTH}
        value={item.description}
        onChange={({ target }) => onChange({ description: target.value })}
      />
      <TextArea
        label={t("tripLibrary.notes")}
        hint={t("tripLibrary.notesHint")}
        span="full"
        rows={3}
        maxLength={MAX_TEXT_LENGTH}
        value={item.notes}
        onChange={({ target }) => onChange({ notes: target.value })}
      />
      <p data-span="full" className="small quiet">
        {supplier ? t("tripLibrary.linkedSupplier", { name: supplier }) : t("tripLibrary.noSupplier")}
      </p>
    </>
  );
}
