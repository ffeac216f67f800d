import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import type { ZolReference } from "@shared/content/workspace-references";
import type { FamilyTripDocument } from "@shared/records/family-travel";
import { useTranslation } from "react-i18next";
import { useLostPlans } from "./working-copies";

interface LostPlansProps {
  workspaceId: string;
  /** All that can be opened. */
  trips: ZolReference[];
  /** Takes a plan into the form for another trip. */
  onContinue?(plan: FamilyTripDocument): void;
}

/** What the user typed into trips that can't be opened from here any more. */
export function LostPlans({ workspaceId, trips, onContinue }: LostPlansProps) {
  const { t } = useTranslation();
  return useLostPlans(workspaceId, trips).map(({ key, document, forget }) => (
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
