import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import type { ZolReference } from "@shared/content/workspace-references";
import type { FamilyTripDocument } from "@shared/records/family-travel";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useLostPlans } from "./working-copies";

interface LostPlansProps {
  workspaceId: string;
  /** All that can be opened. */
  trips: ZolReference[];
  /** Whether the service has just said so. */
  isCurrent: boolean;
  /** Takes a plan into the form for another trip. */
  onContinue?(plan: FamilyTripDocument): void;
}

/** What the user typed into trips that can't be opened from here any more. */
export function LostPlans({ workspaceId, trips, isCurrent, onContinue }: LostPlansProps) {
  const { t } = useTranslation();
  const lost = useLostPlans(workspaceId, trips);
  // The list of an earlier visit, which is shown at first and in an outage, may lack a trip that was made since.
  const [isKnown, setKnown] = useState(false);
  if (isCurrent && !isKnown) setKnown(true);
  if (!isKnown) return null;
  return lost.map(({ key, document, forget }) => (
    <Notice
      key={key}
      variant="warn"
      action={
        <Button
          size="short"
          disabled={!onContinue}
          onClick={() => {
            onContinue?.(document);
            forget();
          }}
        >
          {t("familyTravel.continueAsNew")}
        </Button>
      }
    >
      {t("familyTravel.lostPlan", { title: document.title })}
    </Notice>
  ));
}
