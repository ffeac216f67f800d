/*
 * Draws a trip select and an activity select for each row added to the week. The parent owns the
 * rows: a choice goes through editRows and reaches it by onChange.
 */
import { Select } from "@renderer/kit/select";
import { editRows } from "@renderer/util/edit-rows";
import type { FlatRow } from "@shared/records/travel-operations";
import type { ZolModel } from "@shared/records/zol-model";
import { tripOptions } from "@shared/travel/travel-values";
import { useTranslation } from "react-i18next";
import { activityChoices } from "./time-entries";
import type { AddedWork } from "./week-grid";

interface AddedRowsProps {
  rows: AddedWork[];
  trips: FlatRow[];
  model: ZolModel;
  onChange(rows: AddedWork[]): void;
}

/** What the added rows of the week are for. */
export function AddedRows({ rows, trips, model, onChange }: AddedRowsProps) {
  const { t } = useTranslation();
  const { edit } = editRows(rows, onChange);
  // The empty value means that no trip is chosen yet, and lets the user take a choice back.
  const none = { value: "", label: t("travelOps.choose") };
  // Rows are told apart by key alone, so two may hold the same trip and activity.
  return rows.map(({ key, trip_id, activity }) => (
    <div key={key} className="mt-3 flex flex-wrap gap-2">
      <Select
        short
        aria-label={t("travelOps.trip")}
        value={trip_id}
        options={[none, ...tripOptions(trips)]}
        onChange={(chosen) => edit(key, { trip_id: chosen })}
      />
      <Select
        short
        aria-label={t("travelTime.activity")}
        value={activity}
        options={activityChoices(model)}
        onChange={(chosen) => edit(key, { activity: chosen })}
      />
    </div>
  ));
}
