import { Button } from "@renderer/kit/button";
import type { ZolReference } from "@shared/content/workspace-references";
import type { EvidenceAttachment } from "@shared/records/evidence-files";
import { ArrowUpRight, Paperclip } from "lucide-react";
import { useTranslation } from "react-i18next";

interface TripEvidenceProps {
  attachments?: EvidenceAttachment[];
  onOpen(reference: ZolReference): void;
}

/** Files that were saved with a step. */
export function TripEvidence({ attachments = [], onOpen }: TripEvidenceProps) {
  const { t } = useTranslation();
  if (attachments.length === 0) return null;
  return (
    <section aria-label={t("tripEvidence.title")}>
      <p className="small quiet mb-1">{t("tripEvidence.title")}</p>
      <div className="flex flex-wrap gap-2">
        {attachments.map(({ reference, name }) => (
          <Button
            key={reference.recordId}
            size="short"
            icon={Paperclip}
            className="max-w-full"
            onClick={() => onOpen(reference)}
          >
            <span className="cut">{name}</span>
            <ArrowUpRight className="icon tiny" />
          </Button>
        ))}
      </div>
    </section>
  );
}
