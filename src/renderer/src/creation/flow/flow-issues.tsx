import { LinkButton } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { isOutsideTrip } from "@shared/records/operation-issues";
import type { CreateFlowInput, CreationFlow } from "@shared/records/zol-create-flow";
import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { type CreationFlowIssue, routeLegsOf, routeStepOf } from "./flow-validation";

interface FlowIssuesProps {
  flow: CreationFlow;
  input: CreateFlowInput;
  issues: CreationFlowIssue[];
  removeUnavailable(): void;
}

/** What has to be mended before the user can go on. It takes the focus when it comes up. */
export function FlowIssues({ flow, input, issues, removeUnavailable }: FlowIssuesProps) {
  const { t } = useTranslation();
  const list = useRef<HTMLDivElement>(null);
  // Every verdict is a new list.
  useEffect(() => list.current?.focus(), [issues]);

  const isOfRoute = issues.some(({ step }) => step === routeStepOf(flow)?.id);
  const legFaults = routeLegsOf(flow, input).flatMap((leg, index) => {
    const number = index + 1;
    if (isOutsideTrip(leg, input.values)) return t("tripFlow.legDateConflict", { number });
    return leg.start && leg.end && leg.end < leg.start ? t("tripFlow.legDateOrder", { number }) : [];
  });
  const lines = [
    ...issues.map(({ reason, field }) => t(`zolFlow.${reason}`, { field })),
    ...(isOfRoute ? legFaults : []),
  ];

  return (
    <div ref={list} tabIndex={-1} data-span="full" className="outline-none">
      <Notice
        variant="bad"
        action={
          issues.some(({ reason }) => reason === "unavailable") && (
            <LinkButton onClick={removeUnavailable}>{t("zolFlow.removeUnavailable")}</LinkButton>
          )
        }
      >
        {t("zolFlow.fixFields")}
        {lines.map((line, index) => (
          <span key={index} className="block">
            {line}
          </span>
        ))}
      </Notice>
    </div>
  );
}
