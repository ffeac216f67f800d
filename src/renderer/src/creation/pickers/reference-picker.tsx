import type { RecordPickerProps } from "./record-combobox";

interface ReferencePickerProps extends RecordPickerProps {
  /** Whether a place or a person that is missing can be created here; by default it can. */
  allowCreate?: boolean;
}

export function ReferencePicker(_props: ReferencePickerProps) {
  return null;
}
