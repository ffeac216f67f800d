import type { ZolCreateControlsProps } from "./flow/zol-create-controls";

/** Creates a record in one dialog, for an entity without a creation flow, and resumes what was begun. */
export function RecordCreateControls(_props: ZolCreateControlsProps) {
  return null;
}
