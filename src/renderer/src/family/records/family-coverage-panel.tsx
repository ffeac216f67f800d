/*
 * Reads the household's source coverage and shows it by domain, each one a disclosure that opens
 * on its sources. The section narrows the report through coveredDomains, after the read, so the
 * request itself is the same for each area. Data passes from the panel to Domain and on to Source
 * by spreading each object into props. Refreshing repeats the read; the waiting text appears only
 * as long as there is no value to show.
 */
import { Badge } from "@renderer/kit/badge";
import { Disclosure } from "@renderer/kit/disclosure";
import { Head } from "@renderer/kit/head";
import { IconButton } from "@renderer/kit/icon-button";
import { Waiting } from "@renderer/kit/waiting";
import type { ContentSection } from "@renderer/navigation/navigation-target";
import { useZolRead } from "@renderer/records/use-zol-read";
import { ReadErrorMessage } from "@renderer/records/zol-error-message";
import { RefreshCw } from "lucide-react";
import { useTranslation } from "react-i18next";
import {
  type CoverageDomain,
  type CoverageSource,
  coveredDomains,
  domainLabel,
  statusLabel,
  statusLook,
} from "./area-coverage";

interface FamilyCoveragePanelProps {
  workspaceId: string;
  /** An area of the household, or "home" for all that is covered. */
  section: ContentSection;
}

/** What the household's sources have been collected for, and how recently. */
export function FamilyCoveragePanel({ workspaceId, section }: FamilyCoveragePanelProps) {
  const { t } = useTranslation();
  // The section is not part of the key or of the request: the whole report is read and narrowed
  // afterwards.
  const { value, error, loading, refresh } = useZolRead(workspaceId, "family-source-coverage", () =>
    oruDesktop.zol.familyCoverage(workspaceId),
  );
  // Null without a value, which is different from an empty list. Null shows neither the grid nor
  // the help text, so a failed or pending first read isn't mistaken for an area without coverage;
  // an empty list shows the help.
  const domains = value && coveredDomains(value, section);
  // Keys join the index with the domain's name, so they stay unique even if a report names a
  // domain twice.
  return (
    <section aria-label={t("familyOffice.coverage.heading")}>
      <Head title={t("familyOffice.coverage.heading")} line={t("familyOffice.coverage.help")}>
        <IconButton icon={RefreshCw} label={t("family.refresh")} disabled={loading} onClick={refresh} />
      </Head>
      <ReadErrorMessage error={error} value={value} />
      {loading && !value && <Waiting>{t("family.loading")}</Waiting>}
      {domains?.length === 0 && <p className="quiet">{t("familyOffice.coverage.missingHelp")}</p>}
      {domains && (
        <div className="grid grid-cols-[minmax(0,1fr)] items-start gap-x-10 @min-[34rem]/page:grid-cols-2">
          {domains.map((domain, index) => (
            <Domain key={`${index} ${domain.domain}`} {...domain} />
          ))}
        </div>
      )}
    </section>
  );
}

/**
 * Receives the fields of the domain object as props, so domain here is its name and not the
 * object.
 */
function Domain({ domain, status, sources }: CoverageDomain) {
  const { t } = useTranslation();
  // A restricted domain gets its own explanation in place of the one for missing sources, because
  // an empty list there says nothing about whether sources exist. Sources that are sent are listed
  // in either case.
  return (
    <div data-status={status}>
      <Disclosure
        title={
          <>
            <strong className="strong min-w-0 flex-1 wrap-anywhere">{domainLabel(domain, t)}</strong>
            <Badge variant={statusLook(status)}>{statusLabel(status, t)}</Badge>
          </>
        }
      >
        {status === "restricted" && <p className="quiet">{t("familyOffice.coverage.restrictedHelp")}</p>}
        {status !== "restricted" && sources.length === 0 && (
          <p className="quiet">{t("familyOffice.coverage.missingHelp")}</p>
        )}
        <ul className="grid gap-3">
          {sources.map((source, index) => (
            <Source key={`${index} ${source.sourceKey}`} {...source} />
          ))}
        </ul>
      </Disclosure>
    </div>
  );
}

function Source(source: CoverageSource) {
  const { t } = useTranslation();
  // Several of these can be null or empty, and each line of text below appears only when its value
  // is there.
  const { sourceKey, ownerScope, status, itemCount, rangeStart, rangeEnd, lastSuccessAt, failureCode } =
    source;
  // The count is compared with null so that 0 is still shown as a result. A range needs both ends.
  // The last success is cut to its first ten characters: 2030-03-04T23:30:00Z gives 2030-03-04,
  // the day as written in the string, without conversion to local time. In the key of the source,
  // underscores become spaces, so bank_feed reads as bank feed.
  return (
    <li className="grid grid-cols-[minmax(0,1fr)] wrap-anywhere">
      <strong className="strong">{sourceKey.replaceAll("_", " ")}</strong>
      <span className="soft">
        {t("familyOffice.coverage.sourceScope", { status: statusLabel(status, t), scope: ownerScope })}
      </span>
      {itemCount !== null && <span>{t("familyOffice.coverage.capturedCount", { count: itemCount })}</span>}
      {rangeStart && rangeEnd && (
        <span>{t("familyOffice.coverage.range", { start: rangeStart, end: rangeEnd })}</span>
      )}
      {lastSuccessAt && (
        <span>{t("familyOffice.coverage.lastSuccess", { date: lastSuccessAt.slice(0, 10) })}</span>
      )}
      {failureCode && <span>{t("familyOffice.coverage.failure", { code: failureCode })}</span>}
    </li>
  );
}
