import { localToday, weekStart } from "@morlex/planning";
import { FamilyCoveragePanel } from "@renderer/family/records/family-coverage-panel";
import { planStateText } from "@renderer/family/week/plan-state";
import { type FamilyWeek, readFamilyWeek } from "@renderer/family/week/read-family-week";
import { RequestsCard } from "@renderer/family/week/requests-card";
import { useShownWeek } from "@renderer/family/week/use-shown-week";
import { WeekSteps } from "@renderer/family/week/week-steps";
import { Button, LinkButton } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import { Head } from "@renderer/kit/head";
import { Toolbar } from "@renderer/kit/toolbar";
import { Waiting } from "@renderer/kit/waiting";
import { own, valueText } from "@renderer/records/display-value";
import { useZolRead } from "@renderer/records/use-zol-read";
import { ReadErrorMessage } from "@renderer/records/zol-error-message";
import { openReference } from "@renderer/references/follow-reference";
import { zolContentReference } from "@shared/content/workspace-references";
import type { ZolRecord } from "@shared/records/zol-record";
import { travelNumber } from "@shared/travel/travel-values";
import { CircleQuestionMark, RefreshCw } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { openGroceryWeek } from "./use-grocery-navigation";
import { weekRange } from "./week-view";

interface FamilyGroceryAreaProps {
  workspaceId: string;
  workspaceName: string;
  /** Whether the record model has a family writer. */
  writer: boolean;
}

/** One week of the household's grocery plan as its records hold it, with the requests for it. */
export function FamilyGroceryArea({ workspaceId, workspaceName, writer }: FamilyGroceryAreaProps) {
  const { t } = useTranslation();
  const [sunday, setSunday] = useShownWeek();
  const { value, error, loading, refresh } = useZolRead(workspaceId, `family-grocery:${sunday}`, () =>
    readFamilyWeek(oruDesktop.zol, workspaceId, sunday),
  );
  return (
    <section className="parts gap-6">
      <Head
        of="page"
        className="mb-0"
        eyebrow={workspaceName}
        title={t("groceries.title")}
        line={t("familyOffice.groceryAreaIntro")}
      />
      {writer && <FamilyCoveragePanel workspaceId={workspaceId} section="family-groceries" />}
      <Toolbar>
        <WeekSteps sunday={sunday} onChange={setSunday}>
          {weekRange(sunday)}
        </WeekSteps>
        <Button onClick={() => setSunday(weekStart(localToday()))}>{t("groceries.thisWeek")}</Button>
        <Button className="end" icon={RefreshCw} disabled={loading} onClick={refresh}>
          {t("family.refresh")}
        </Button>
      </Toolbar>
      <ReadErrorMessage error={error} value={value} />
      {loading && !value && <Waiting>{t("family.loading")}</Waiting>}
      {value && <WeekPlan {...value} openPlan={() => openGroceryWeek(workspaceId, sunday)} />}
    </section>
  );
}

function WeekPlan({ model, week, requests, openPlan }: FamilyWeek & { openPlan(): void }) {
  const { t } = useTranslation();
  const isReadOnly = model.snapshot !== undefined || model.writer?.writable === false;
  const opener = !isReadOnly && (
    <Button variant="primary" onClick={openPlan}>
      {t("family.openGroceries")}
    </Button>
  );
  return (
    <>
      <p className="quiet" role="status">
        <strong className="strong">{t(isReadOnly ? "family.readOnlyPlan" : "familyOffice.live")}</strong>{" "}
        {t("familyOffice.groceryCoverageNotice")}
      </p>
      {week ? (
        <PlanSummary week={week}>{opener}</PlanSummary>
      ) : (
        <EmptyState icon={CircleQuestionMark} title={t("family.noPlan")} action={opener}>
          {t("familyOffice.noPlanExplanation")}
        </EmptyState>
      )}
      <RequestsCard requests={requests} />
    </>
  );
}

function PlanSummary({ week, children }: { week: ZolRecord; children: ReactNode }) {
  const { t } = useTranslation();
  const count = (key: string) => ({ count: travelNumber(week.values, key) ?? 0 });
  return (
    <section className="grid justify-items-start gap-1">
      <Head
        eyebrow={planStateText(week, t)}
        title={valueText(week, "merchant") || t("familyOffice.storeUnknown")}
      />
      <p>{t("family.itemCount", count("item_count"))}</p>
      <p>{t("family.people", count("people"))}</p>
      {Boolean(own(week.values, "skipped")) && <p>{t("groceries.skipped")}</p>}
      <Toolbar className="mt-3 gap-4">
        {children}
        <LinkButton onClick={() => openReference(zolContentReference(week.reference))}>
          {t("family.record")}
        </LinkButton>
      </Toolbar>
    </section>
  );
}
