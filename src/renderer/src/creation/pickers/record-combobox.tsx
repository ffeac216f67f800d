import type { ControlProps } from "@renderer/kit/field";
import type { ZolField, ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";

/** What a record is chosen for: a field of the model, or one like it. */
export type PickerField = Pick<ZolField, "label" | "entity" | "required">;

/** Takes its id and hints from a `Labelled`. */
export interface RecordPickerProps extends Partial<ControlProps> {
  id: string;
  workspaceId: string;
  model: ZolModel;
  field: PickerField;
  /** The id of the chosen record; empty without one. */
  value: string;
  /** Without a title when the choice was cleared. */
  onChange(recordId: string, title?: string): void;
  /** Tells the title of the value, also of one that was chosen before. */
  onResolvedTitle?(recordId: string, title: string): void;
}

interface RecordComboboxProps extends RecordPickerProps {
  /** A record that the caller already knows. */
  selectedRecord?: ZolRecord;
  onSearchChange?(text: string): void;
}

export function RecordCombobox(_props: RecordComboboxProps) {
  return null;
}
