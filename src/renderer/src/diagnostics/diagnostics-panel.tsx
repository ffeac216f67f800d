/*
 * Fetches a diagnostics report through `oruDesktop.diagnostics.get()` on mount and again on
 * refresh or retry, then shows it beside a button that copies it as indented JSON. The body
 * depends on three states: the last good report, the last error text and a loading flag. A reload
 * leaves the old report on screen until the reply comes. An error takes the body's place, though
 * the copy button still offers the last good report.
 */
import { Button } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import { IconButton } from "@renderer/kit/icon-button";
import { Spinner } from "@renderer/kit/spinner";
import { ToolHead, ToolPage } from "@renderer/kit/tool-page";
import { CopyButton } from "@renderer/markdown/code/copy-button";
import { formatIpcError } from "@renderer/util/ipc-error";
import type { DiagnosticsReport } from "@shared/system/diagnostics-report";
import { createStaleGuard } from "@shared/util/stale-guard";
import { RefreshCw, Stethoscope, TriangleAlert } from "lucide-react";
import { useCallback, useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { Report } from "./report";

export function DiagnosticsPanel() {
  const { t } = useTranslation();
  const [report, setReport] = useState<DiagnosticsReport>();
  const [loadError, setLoadError] = useState<string>();
  const [loading, setLoading] = useState(true);
  // Passed as an initializer, so one guard lasts as long as the component. That keeps `load` the
  // same function too, and the effect below doesn't fetch again on later renders.
  const [loads] = useState(createStaleGuard);

  const load = useCallback(async () => {
    const isLatest = loads.begin();
    setLoading(true);
    // A rejection becomes the text from `formatIpcError`, so a string means failure and an object
    // is a report.
    const reply = await oruDesktop.diagnostics.get().catch(formatIpcError);
    // A newer load has begun, and it will set the report, the error and `loading` itself. Without
    // this exit a slow old reply could overwrite a newer one.
    if (!isLatest()) return;
    const failed = typeof reply === "string";
    if (!failed) setReport(reply);
    setLoadError(failed ? reply : undefined);
    setLoading(false);
  }, [loads]);
  useEffect(() => void load(), [load]);

  function body() {
    // Also reached when a failed first load is retried: there is still no report, so the spinner
    // replaces the error.
    if (loading && !report) return <EmptyState action={<Spinner label={t("common.loading")} />} />;
    if (loadError === undefined) return report && <Report report={report} />;
    return (
      <EmptyState
        icon={TriangleAlert}
        title={t("diagnostics.loadErrorTitle")}
        action={<Button onClick={load}>{t("common.retry")}</Button>}
      >
        {loadError}
      </EmptyState>
    );
  }

  return (
    <ToolPage>
      <ToolHead icon={Stethoscope} title={t("diagnostics.title")}>
        <span className="end flex">{report && <CopyButton text={JSON.stringify(report, null, 2)} />}</span>
        <IconButton
          icon={RefreshCw}
          label={t("diagnostics.refreshAriaLabel")}
          tooltip={t("common.refresh")}
          onClick={load}
        />
      </ToolHead>
      {body()}
    </ToolPage>
  );
}
