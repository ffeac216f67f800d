import { openWorkspaceLibrary } from "@renderer/content/guarded-navigation";
import { Disclosure } from "@renderer/kit/disclosure";
import { Notice } from "@renderer/kit/notice";
import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import { useTranslation } from "react-i18next";
import { ApprovalLine } from "./approval-line";
import { LegLibrary } from "./leg-library";
import type { PlanView } from "./plan-view";

interface PlanOriginProps {
  workspaceId: string;
  model: ZolModel;
  state: TripOperationState;
  view: PlanView;
  canDraft: boolean;
}

/** Where the plan in sight comes from, and where more can be found for it. */
export function PlanOrigin({ workspaceId, model, state, view, canDraft }: PlanOriginProps) {
  const { t } = useTranslation();
  const { version, planned, isHistorical } = view;
  const route = state.observed.route ?? [];
  return (
    <>
      {canDraft && model.placeLibrary && route.length > 0 && (
        <LegLibrary
          trip={state.reference}
          route={route}
          onOpen={(query) => void openWorkspaceLibrary(workspaceId, model.label ?? "", query)}
        />
      )}
      {isHistorical && <Notice variant="plain">{t("tripOps.historical")}</Notice>}
      {version?.approval && <ApprovalLine approval={version.approval} />}
      {planned.length > 0 && (!version || version.kind === "observed") && (
        <Disclosure variant="slight" title={t("tripDraft.startingPlan")}>
          <p className="small quiet">{t("tripOps.baselineHint")}</p>
        </Disclosure>
      )}
    </>
  );
}
