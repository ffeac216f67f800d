/*
 * Lays out a whole diagnostics report: `Report` hands each section just the part it shows, in a
 * fixed order from the application down to the recent errors. The sections made of labelled rows
 * are built here, and the lists come from `./report-lists`. Tones point out what needs a look,
 * with `fail` for something broken and `warn` for something doubtful. The values come from the
 * report, except the engine's name, which is read from the app store and so follows a change of
 * engine without a new report.
 */
import { Facts } from "@renderer/kit/facts";
import { Notice } from "@renderer/kit/notice";
import { useAppStore } from "@renderer/store/app-store";
import { AGENT_ENGINE_LABELS } from "@shared/engine/agent-engine-label";
import type { DiagnosticsReport } from "@shared/system/diagnostics-report";
import { useTranslation } from "react-i18next";
import { Providers, RecentErrors, Workspaces } from "./report-lists";
import { DiagRow, DiagSection } from "./report-pieces";

/**
 * Indexed by `binary.source`, and the result goes straight to `t`, so a new source needs an entry
 * here as well as a translation. The key `quon` leads to the `engineInstall` text.
 */
const RESOLUTION_SOURCE_LABEL_KEYS = {
  bundled: "diagnostics.resolutionSource.bundled",
  override: "diagnostics.resolutionSource.override",
  "npm-prefix": "diagnostics.resolutionSource.npmPrefix",
  path: "diagnostics.resolutionSource.path",
  "version-manager": "diagnostics.resolutionSource.versionManager",
  "common-location": "diagnostics.resolutionSource.commonLocation",
  quon: "diagnostics.resolutionSource.engineInstall",
  fallback: "diagnostics.resolutionSource.fallback",
} as const;

function Application({ app }: Pick<DiagnosticsReport, "app">) {
  const { t } = useTranslation();
  return (
    <DiagSection title={t("diagnostics.sections.application")}>
      <Facts variant="report">
        <DiagRow label={t("diagnostics.fields.appVersion")} value={app.version} />
        <DiagRow label={t("diagnostics.fields.shellVersion")} value={app.shellVersion} />
        <DiagRow label={t("diagnostics.fields.browserEngineVersion")} value={app.browserEngineVersion} />
        <DiagRow label={t("diagnostics.fields.node")} value={app.runtimeVersion} />
        <DiagRow label={t("diagnostics.fields.platform")} value={app.platform} />
      </Facts>
    </DiagSection>
  );
}

function EngineBinary({
  oruBinary: binary,
  oruVersion,
}: Pick<DiagnosticsReport, "oruBinary" | "oruVersion">) {
  const { t } = useTranslation();
  // The selector returns the label rather than the whole state, so other changes in the store
  // don't render this section again.
  const agent = useAppStore((state) => AGENT_ENGINE_LABELS[state.oruEngine]);
  const yesOrNo = (value: boolean) => t(value ? "common.yes" : "common.no");
  // The two notices don't exclude each other: a rejected override can be reported although another
  // binary was found. `whitespace-pre-wrap` keeps the line breaks of the failure reason. A null or
  // undefined version shows the "unknown" text in the `warn` tone. The source text is always given
  // the label of `quon`, whichever engine runs, while the title and the version row use the
  // current engine's. The row for the Node binary appears only if `useNode` is set, and it fails
  // when that binary wasn't found.
  return (
    <DiagSection title={t("diagnostics.sections.binaryTitle", { agent })}>
      {binary.failureReason && (
        <Notice variant="bad" className="my-2 whitespace-pre-wrap">
          {binary.failureReason}
        </Notice>
      )}
      {binary.rejectedOverride && (
        <Notice slim variant="warn" className="my-2">
          {t("diagnostics.fields.rejectedOverride", { path: binary.rejectedOverride })}
        </Notice>
      )}
      <Facts variant="report">
        <DiagRow
          label={t("diagnostics.fields.binaryFound")}
          value={yesOrNo(binary.found)}
          tone={binary.found ? "ok" : "fail"}
        />
        <DiagRow
          label={t("diagnostics.fields.engineVersion", { agent })}
          value={oruVersion ?? t("diagnostics.fields.unknownVersion")}
          tone={oruVersion ? "plain" : "warn"}
        />
        <DiagRow label={t("diagnostics.fields.script")} value={binary.script} mono />
        <DiagRow
          label={t("diagnostics.fields.resolutionSource")}
          value={t(RESOLUTION_SOURCE_LABEL_KEYS[binary.source], { agent: AGENT_ENGINE_LABELS.quon })}
        />
        {binary.useNode && (
          <DiagRow
            label={t("diagnostics.fields.nodeBinary")}
            value={binary.nodeBinary}
            tone={binary.nodeFound ? "plain" : "fail"}
            mono
          />
        )}
        <DiagRow label={t("diagnostics.fields.needsShell")} value={yesOrNo(binary.needsShell)} />
        <DiagRow label={t("diagnostics.fields.pathEntriesSearched")} value={binary.pathEntryCount} />
      </Facts>
    </DiagSection>
  );
}

function Permissions({
  mode,
  globalRuleCount,
  globalRulesError,
  workspace,
}: DiagnosticsReport["permissions"]) {
  const { t } = useTranslation();
  // Used only when `globalRuleCount` is null or undefined. A count of 0 is a valid result: `??`
  // lets it through, and the row shows 0 in the plain tone.
  const error = globalRulesError ?? t("diagnostics.fields.unknownError");
  // The end of a translation key that is put together below. Workspace rules with allow rules give
  // `diagnostics.fields.workspaceRulesPresentWithAllowRules`, and without allow rules
  // `diagnostics.fields.workspaceRulesPresent`. With no workspace rules this value is ignored and
  // the key ends in `None`. A search for the full keys won't find this place, so rename them with
  // care.
  const present = workspace.hasAllowRules ? "PresentWithAllowRules" : "Present";
  // Trust is shown only when there is a workspace path. Its row warns in one case, allow rules in
  // a workspace that isn't trusted; an untrusted workspace without allow rules stays plain.
  return (
    <DiagSection title={t("diagnostics.sections.permissions")}>
      <Facts variant="report">
        <DiagRow label={t("diagnostics.fields.mode")} value={t(`permissionMode.${mode}.label`)} />
        <DiagRow
          label={t("diagnostics.fields.globalRules")}
          value={globalRuleCount ?? t("diagnostics.fields.globalRulesInvalid", { error })}
          tone={globalRuleCount === null ? "fail" : "plain"}
        />
        <DiagRow
          label={t("diagnostics.fields.workspaceRules")}
          value={t(`diagnostics.fields.workspaceRules${workspace.hasWorkspaceRules ? present : "None"}`)}
        />
        {workspace.workspacePath && (
          <DiagRow
            label={t("diagnostics.fields.workspaceTrust")}
            value={t(
              workspace.trusted
                ? "diagnostics.workspaceTrustedBadge"
                : "diagnostics.workspaceNotTrustedBadge",
            )}
            tone={workspace.hasAllowRules && !workspace.trusted ? "warn" : "plain"}
          />
        )}
      </Facts>
    </DiagSection>
  );
}

function Storage({
  guiDataDir,
  settingsPath,
  sessionsRoot,
  sessionsRootExists,
}: DiagnosticsReport["storage"]) {
  const { t } = useTranslation();
  // A sessions folder that doesn't exist is a warning, not a failure, and its path is shown either
  // way.
  return (
    <DiagSection title={t("diagnostics.sections.storage")}>
      <Facts variant="report">
        <DiagRow label={t("diagnostics.fields.guiDataDir")} value={guiDataDir} mono />
        <DiagRow label={t("diagnostics.fields.settingsFile")} value={settingsPath} mono />
        <DiagRow
          label={t("diagnostics.fields.sessionsRoot")}
          value={sessionsRoot}
          tone={sessionsRootExists ? "plain" : "warn"}
          mono
        />
      </Facts>
    </DiagSection>
  );
}

export function Report({ report }: { report: DiagnosticsReport }) {
  // `providers` can be missing from a report. It then becomes an empty list, and `providersError`,
  // if set, tells why in place of the "no providers" line.
  return (
    <div className="grid grid-cols-1 gap-6">
      <Application app={report.app} />
      <EngineBinary oruBinary={report.oruBinary} oruVersion={report.oruVersion} />
      <Workspaces workspaces={report.workspaces} />
      <Providers providers={report.providers ?? []} error={report.providersError} />
      <Permissions {...report.permissions} />
      <Storage {...report.storage} />
      <RecentErrors entries={report.recentErrors} now={report.generatedAt} />
    </div>
  );
}
