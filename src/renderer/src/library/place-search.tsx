/*
 * Searches the places of a workspace and hands the picked one to `onChoose` as a reference. The
 * value given to the combobox is constant, so a pick acts as a command and leaves nothing
 * selected; a change without a record id is ignored.
 */
import { RecordCombobox } from "@renderer/creation/pickers/record-combobox";
import type { ZolReference } from "@shared/content/workspace-references";
import { referenceToRecord } from "@shared/records/record-reference";
import type { ZolModel } from "@shared/records/zol-model";
import { useTranslation } from "react-i18next";

interface PlaceSearchProps {
  id: string;
  workspaceId: string;
  model: ZolModel;
  onChoose(place: ZolReference): void;
}

/** Leads to a place; it keeps no choice. */
export function PlaceSearch({ id, workspaceId, model, onChoose }: PlaceSearchProps) {
  const { t } = useTranslation();
  return (
    <RecordCombobox
      id={id}
      workspaceId={workspaceId}
      model={model}
      field={{ label: t("destinations.search"), entity: "place" }}
      value=""
      onChange={(recordId) => recordId && onChoose(referenceToRecord(model, "place", recordId))}
    />
  );
}
