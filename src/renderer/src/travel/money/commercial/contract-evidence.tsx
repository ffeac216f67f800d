/*
 * Shows the proof kept with one contract event: a button that opens its link outside the app, if
 * it has one, and its saved attachments. Both the history and the contract section draw it, and
 * each passes the `onRecord` that opens an attachment.
 */
import { Button } from "@renderer/kit/button";
import { TripEvidence } from "@renderer/travel/evidence/trip-evidence";
import { openExternal } from "@renderer/util/open-external";
import type { ZolReference } from "@shared/content/workspace-references";
import type { ContractEvent } from "@shared/records/trip-operation-state";
import { ExternalLink } from "lucide-react";
import { useTranslation } from "react-i18next";

interface ContractEvidenceProps {
  event: ContractEvent;
  onRecord(reference: ZolReference): void;
}

/** What proves a step of the contract: a message elsewhere, and saved files. */
export function ContractEvidence({ event: { link, attachments }, onRecord }: ContractEvidenceProps) {
  const { t } = useTranslation();
  // An empty link counts as none, so no button appears for it.
  return (
    <>
      {link && (
        <Button
          size="short"
          icon={ExternalLink}
          className="justify-self-start"
          onClick={() => openExternal(link)}
        >
          {t("commercial.openMessage")}
        </Button>
      )}
      <TripEvidence attachments={attachments} onOpen={onRecord} />
    </>
  );
}
