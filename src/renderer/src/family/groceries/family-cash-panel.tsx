import { localToday } from "@morlex/planning";
import { familySectionLabel } from "@renderer/content/family-sections";
import { FamilyCoveragePanel } from "@renderer/family/records/family-coverage-panel";
import { Button } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import { Head } from "@renderer/kit/head";
import { Select } from "@renderer/kit/select";
import { Table, TableRow } from "@renderer/kit/table";
import { Toolbar } from "@renderer/kit/toolbar";
import { Waiting } from "@renderer/kit/waiting";
import { useZolRead } from "@renderer/records/use-zol-read";
import type { FamilyCashReport } from "@shared/records/family-overview";
import { CircleQuestionMark, RefreshCw } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { type CashSection, entitiesOf, recentMonths } from "./cash-report";
import { dollars } from "./grocery-labels";

interface FamilyCashPanelProps {
  workspaceId: string;
  workspaceName: string;
  section: CashSection;
  /** Whether the record model has a family writer. */
  writer: boolean;
}

/** A dated snapshot of what each entity of the household spent and received in a month. */
export function FamilyCashPanel({ workspaceId, workspaceName, section, writer }: FamilyCashPanelProps) {
  const { t } = useTranslation();
  const months = recentMonths(localToday());
  const [month, setMonth] = useState(() => localToday().slice(0, 7));
  const { value, error, loading, refresh } = useZolRead(workspaceId, `family-cash:${month}`, () =>
    oruDesktop.zol.familyCashSnapshot(workspaceId, month),
  );
  return (
    <section className="parts gap-6">
      <Head
        of="page"
        className="mb-0"
        eyebrow={workspaceName}
        title={familySectionLabel(section, t)}
        line={t("familyOffice.cashViewIntro")}
      />
      {writer && <FamilyCoveragePanel workspaceId={workspaceId} section={section} />}
      <Toolbar>
        <Select
          aria-label={t("familyOffice.month")}
          value={month}
          options={months.map((each) => ({ value: each, label: each }))}
          onChange={setMonth}
        />
        <Button className="end" icon={RefreshCw} disabled={loading} onClick={refresh}>
          {t("family.refresh")}
        </Button>
      </Toolbar>
      {loading && !value && <Waiting>{t("family.loading")}</Waiting>}
      {error && (
        <EmptyState icon={CircleQuestionMark} title={t("familyOffice.financeUnavailable")}>
          {t("familyOffice.financeUnavailableHelp")}
        </EmptyState>
      )}
      {value && !error && <CashReport report={value} section={section} />}
    </section>
  );
}

function CashReport({ report, section }: { report: FamilyCashReport; section: CashSection }) {
  const { t } = useTranslation();
  if (report.status === "not-imported") {
    return (
      <EmptyState icon={CircleQuestionMark} title={t("familyOffice.financeNotImported")}>
        {t("familyOffice.financeNotImportedHelp")}
      </EmptyState>
    );
  }
  const entities = entitiesOf(report, section);
  return (
    <>
      <p className="quiet" role="status">
        <strong className="strong">{t("familyOffice.workbookSnapshot")}</strong>{" "}
        {t("familyOffice.financeScopeNotice")}
      </p>
      {entities.length > 0 ? <CashTable entities={entities} /> : <p>{t("familyOffice.noRowsForMonth")}</p>}
      <p className="small quiet">{report.household.cashFootnote ?? t("familyOffice.financeReportLimit")}</p>
    </>
  );
}

function CashTable({ entities }: Pick<FamilyCashReport, "entities">) {
  const { t, i18n } = useTranslation();
  return (
    // With six columns, a narrow window has no room to spare for the names.
    <Table label={t("familyOffice.workbookSnapshot")} className="[&_tbody_th]:min-w-24">
      <thead>
        <tr>
          <th>{t("familyOffice.entity")}</th>
          <th className="number">{t("familyOffice.cashUse")}</th>
          <th className="number">{t("familyOffice.cashIncome")}</th>
          <th className="number">{t("familyOffice.loanFunding")}</th>
          <th className="number">{t("familyOffice.otherReceipts")}</th>
          <th className="number">{t("familyOffice.reviewItems")}</th>
        </tr>
      </thead>
      <tbody>
        {entities.map(({ entity, scope, reviewCount, ...row }) => (
          <TableRow key={`${entity} ${scope}`} name={entity}>
            {[row.cashUseCents, row.incomeCents, row.loanCents, row.otherReceiptsCents].map(
              (cents, column) => (
                <td key={column} className="number">
                  {dollars(cents, i18n.language)}
                </td>
              ),
            )}
            <td className="number">{reviewCount}</td>
          </TableRow>
        ))}
      </tbody>
    </Table>
  );
}
