/*
 * Renders the parts of the report that are lists: workspaces, providers and recent log entries.
 * Each exported component takes its data by props, wraps it in a `DiagSection` and puts a quiet
 * line of text there when the list is empty. Workspaces and providers share `StatusLine` for their
 * rows, while log entries have a row of their own. Nothing is fetched or kept in state here.
 */
import { Badge } from "@renderer/kit/badge";
import { cx } from "@renderer/kit/class-names";
import { Notice } from "@renderer/kit/notice";
import { StateMark } from "@renderer/kit/state-mark";
import { formatRelativeTime } from "@renderer/util/relative-time";
import type { AppLogEntry } from "@shared/log/app-log-entry";
import type { DiagnosticsProvider, DiagnosticsWorkspace } from "@shared/system/diagnostics-report";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import styles from "./report.module.css";
import { DiagSection, TONE_TEXT } from "./report-pieces";

const SHOWN_LOG_ENTRIES = 30;

/**
 * The tone does two jobs in `ProviderLine`: it picks the text class and decides the row's mark.
 * Only `env-missing` has the tone `fail`, so it alone marks a provider as failed. `as const` keeps
 * the tones literal, so they can index `TONE_TEXT`.
 */
const KEY_STATES = {
  literal: { label: "diagnostics.keyState.literal", tone: "ok" },
  "env-set": { label: "diagnostics.keyState.envSet", tone: "ok" },
  "env-missing": { label: "diagnostics.keyState.envMissing", tone: "fail" },
  shell: { label: "diagnostics.keyState.shell", tone: "plain" },
  none: { label: "diagnostics.keyState.none", tone: "plain" },
} as const;

const Nothing = ({ children }: { children: string }) => <p className="quiet py-1">{children}</p>;

/**
 * The mark knows just two outcomes, failed and done. Finer differences belong in `children`, as
 * text next to the name.
 */
function StatusLine({ name, failed, children }: { name: string; failed: boolean; children: ReactNode }) {
  return (
    <li className="lineup min-h-7">
      <StateMark state={failed ? "failed" : "done"} />
      <span className={cx("cut", styles.subject)}>{name}</span>
      {children}
    </li>
  );
}

export function Workspaces({ workspaces }: { workspaces: DiagnosticsWorkspace[] }) {
  const { t } = useTranslation();
  // Only a missing path fails a workspace. Trust and the process status add text to the row but
  // leave its mark alone.
  return (
    <DiagSection title={t("diagnostics.sections.workspaces")}>
      {workspaces.length === 0 && <Nothing>{t("diagnostics.noWorkspaces")}</Nothing>}
      <ul>
        {workspaces.map(({ id, name, path, pathExists, trusted, oruStatus }) => (
          <StatusLine key={id} name={name} failed={!pathExists}>
            <span className="fill cut code quiet" data-tooltip={path}>
              {path}
            </span>
            {!pathExists && <span className="small bad">{t("diagnostics.workspacePathMissing")}</span>}
            {trusted && <span className="small good">{t("diagnostics.workspaceTrustedBadge")}</span>}
            <span className="small quiet">{t(`status.processStatus.${oruStatus}`)}</span>
          </StatusLine>
        ))}
      </ul>
    </DiagSection>
  );
}

function ProviderLine({ name, modelCount, keyState, envVar }: DiagnosticsProvider) {
  const { t } = useTranslation();
  const { label, tone } = KEY_STATES[keyState];
  // For an `envVar` of `MY_KEY` this is `$MY_KEY`, shown as ` ($MY_KEY)` after the label and as
  // the tooltip, which helps when the line is cut off. Without a name it stays falsy and the
  // brackets are left out.
  const variable = envVar && `$${envVar}`;
  // The `plain` tone has no class in `TONE_TEXT`, so `shell` and `none` fall back to `quiet`.
  return (
    <StatusLine name={name} failed={tone === "fail"}>
      <span className="quiet figures flex-none">
        {t("diagnostics.providerModelCount", { count: modelCount })}
      </span>
      <span className={cx("small cut end", TONE_TEXT[tone] ?? "quiet")} data-tooltip={variable}>
        {t(label)}
        {variable && ` (${variable})`}
      </span>
    </StatusLine>
  );
}

export function Providers({ providers, error }: { providers: DiagnosticsProvider[]; error: string | null }) {
  const { t } = useTranslation();
  // With an error, the list being empty says nothing about whether providers are set up, so the
  // "no providers" line is held back. Rows are still drawn for whatever providers did arrive.
  return (
    <DiagSection title={t("diagnostics.sections.providers")}>
      {error && (
        <Notice slim variant="warn" className="mt-2">
          {error}
        </Notice>
      )}
      {!error && providers.length === 0 && <Nothing>{t("diagnostics.noCustomProviders")}</Nothing>}
      <ul>
        {providers.map((provider) => (
          <ProviderLine key={provider.name} {...provider} />
        ))}
      </ul>
    </DiagSection>
  );
}

/**
 * Levels other than `error` share the warning badge; the badge's text still names the level
 * itself.
 */
function LogEntryRow({ entry, now }: { entry: AppLogEntry; now: number }) {
  return (
    <li data-tooltip={entry.detail}>
      <Badge variant={entry.level === "error" ? "bad" : "warn"}>{entry.level.toUpperCase()}</Badge>
      <span className="small quiet figures">{formatRelativeTime(entry.ts, now)}</span>
      <span className="code small quiet">[{entry.scope}]</span>
      <span className="wrap-anywhere">{entry.message}</span>
    </li>
  );
}

/** Times are relative to `now`, when the report was built, and don't move on. */
export function RecentErrors({ entries, now }: { entries: AppLogEntry[]; now: number }) {
  const { t } = useTranslation();
  // `slice` with a negative start keeps the end of the list in its order: of 45 entries those at
  // index 15 to 44 are shown, and of 12 all are. The index can serve as key because the rows hold
  // no state.
  return (
    <DiagSection title={t("diagnostics.sections.recentErrors")}>
      {entries.length === 0 && <Nothing>{t("diagnostics.noRecentErrors")}</Nothing>}
      <ol className={styles.log}>
        {entries.slice(-SHOWN_LOG_ENTRIES).map((entry, index) => (
          <LogEntryRow key={index} entry={entry} now={now} />
        ))}
      </ol>
    </DiagSection>
  );
}
