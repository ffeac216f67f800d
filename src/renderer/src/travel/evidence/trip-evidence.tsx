import type { ZolReference } from "@shared/content/workspace-references";
import type { EvidenceAttachment } from "@shared/records/evidence-files";

interface TripEvidenceProps {
  attachments?: EvidenceAttachment[];
  onOpen(reference: ZolReference): void;
}

export function TripEvidence(_: TripEvidenceProps) {
  return null;
}
