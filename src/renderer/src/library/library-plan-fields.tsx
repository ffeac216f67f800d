/*
 * Draws the editable fields of the trip item that is about to be added. It holds no state: values
 * come from the item, and each edit goes up as a patch naming just the changed field, which the
 * dialog lays over its draft. The trip's state supplies the legs to choose from, the model the
 * kinds of item.
 */
import { Field, TextArea } from "@renderer/kit/field";
import { SelectField } from "@renderer/kit/select-field";
import { LegSelect } from "@renderer/travel/plan/leg-select";
import {
  itemKindOptions,
  MAX_ITEM_NAME_LENGTH,
  MAX_ITEM_TEXT_LENGTH,
  type TripItemDraft,
} from "@renderer/travel/plan/trip-item-draft";
import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import { useTranslation } from "react-i18next";

interface LibraryPlanFieldsProps {
  /**
   * The state the form was opened or renewed on, not a later read, so the legs offered match the
   * revision that is saved.
   */
  state: TripOperationState;
  model: ZolModel;
  item: TripItemDraft;
  /** Its name in the library. */
  supplier?: string;
  /**
   * Must be merged, not stored in place of the item: typing a name sends { name } and nothing
   * else.
   */
  onChange(patch: Partial<TripItemDraft>): void;
}

export function LibraryPlanFields({ state, model, item, supplier, onChange }: LibraryPlanFieldsProps) {
  const { t } = useTranslation();
  // The departure date appears for lodging alone, with the item's own date as its earliest day.
  // Changing the kind patches the kind only, so a departure already entered stays in the item
  // while its field is hidden. The closing line is information, not a field: it names the
  // supplier, or says there is none if the name is missing or empty.
  return (
    <>
      <Field
        label={t("tripOps.itemName")}
        span="full"
        required
        maxLength={MAX_ITEM_NAME_LENGTH}
        value={item.name}
        onChange={({ target }) => onChange({ name: target.value })}
      />
      <LegSelect state={state} value={item.legId} onChange={(legId) => onChange({ legId })} />
      <SelectField
        label={t("tripOps.itemKind")}
        value={item.kind}
        options={itemKindOptions(model).map(({ key, label }) => ({ value: key, label }))}
        onChange={(kind) => onChange({ kind })}
      />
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
        maxLength={MAX_ITEM_TEXT_LENGTH}
        value={item.description}
        onChange={({ target }) => onChange({ description: target.value })}
      />
      <TextArea
        label={t("tripLibrary.notes")}
        hint={t("tripLibrary.notesHint")}
        span="full"
        rows={3}
        maxLength={MAX_ITEM_TEXT_LENGTH}
        value={item.notes}
        onChange={({ target }) => onChange({ notes: target.value })}
      />
      <p data-span="full" className="small quiet">
        {supplier ? t("tripLibrary.linkedSupplier", { name: supplier }) : t("tripLibrary.noSupplier")}
      </p>
    </>
  );
}
