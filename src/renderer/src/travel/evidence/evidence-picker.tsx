import type { ZolReference } from "@shared/content/workspace-references";
import type { EvidenceUpload } from "@shared/records/evidence-files";

interface EvidencePickerProps {
  workspaceId: string;
  /** The trip that the files belong to. */
  reference: ZolReference;
  files: EvidenceUpload[];
  onChange(files: EvidenceUpload[]): void;
  /** While it's true, the dialog around it must not save. */
  onBusy(isBusy: boolean): void;
  context?: "contract";
  /** The files are added to those that a booking has already. */
  supplemental?: boolean;
}

export function EvidencePicker(_: EvidencePickerProps) {
  return null;
}
