import { Button } from "@renderer/kit/button";
import { Select } from "@renderer/kit/select";
import { Toolbar } from "@renderer/kit/toolbar";
import type { TripOperationState } from "@shared/records/zol-operations";
import { FileText, Plus } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { PlanView } from "./plan-view";
import { StartTripDraftButton } from "./start-trip-draft-button";

interface PlanToolbarProps {
  workspaceId: string;
  state: TripOperationState;
  view: PlanView;
  canDraft: boolean;
  onVersion(version: number): void;
  onStarted(): void;
  onAddItem(): void;
  onProposal(): void;
}

/** Which version of the plan is shown, and what can be made of it. */
export function PlanToolbar({
  workspaceId,
  state,
  view,
  canDraft,
  onVersion,
  onStarted,
  onAddItem,
  onProposal,
}: PlanToolbarProps) {
  const { t } = useTranslation();
  const { current, viewed, isHistorical, planned, draft } = view;
  const hasPlan = planned.length > 0 || (draft?.changes.length ?? 0) > 0;
  const numbers = state.data.versions.map(({ number }) => number);

  function versionLabel(version: number): string {
    if (version === 0) return t("tripDraft.initialVersion");
    return t(version === current ? "tripDraft.currentVersion" : "tripDraft.previousVersion", { version });
  }

  return (
    <Toolbar>
      <Select
        aria-label={t("tripOps.version")}
        value={String(viewed)}
        options={(numbers.length > 0 ? numbers : [0]).map((version) => ({
          value: String(version),
          label: versionLabel(version),
        }))}
        onChange={(version) => onVersion(Number(version))}
      />
      {canDraft && current > 0 && !draft && (
        <StartTripDraftButton workspaceId={workspaceId} initial={state} onStarted={onStarted} compact />
      )}
      {!isHistorical && hasPlan && (
        <Button icon={FileText} data-tooltip={t("tripProposal.create")} onClick={onProposal}>
          {t("tripProposal.toolbar")}
        </Button>
      )}
      {canDraft && (
        <Button icon={Plus} variant={draft ? undefined : "primary"} onClick={onAddItem}>
          {t("tripOps.addItem")}
        </Button>
      )}
    </Toolbar>
  );
}
