import { readFile } from "node:fs/promises";
import { delimiter } from "node:path";
import { describeOruStartFailure } from "@main/engine/lookup/failure-texts";
import { getOruCli, getOruResolution, type OruCli } from "@main/engine/lookup/oru-cli";
import { readModelsConfigFile } from "@main/engine/models-file";
import { loadOruDotenv } from "@main/engine/process/oru-dotenv";
import { runOruCli } from "@main/engine/run-oru-cli";
import { appLog } from "@main/log/app-log";
import { buildWorkspaceRulesStatus } from "@main/permissions/workspace-rules";
import { getQuonSessionsRoot, getSessionsRoot } from "@main/sessions/oru-paths";
import { getSettingsPath } from "@main/settings/settings-path";
import { loadAppSettings } from "@main/settings/settings-store";
import type { ShellApp } from "@main/shell/app-types";
import { getGuiDataDir, getHomeDir } from "@main/storage/app-data-paths";
import { getGlobalPermissionRulesPath } from "@main/trust/rules-paths";
import { workspaceTrustStore } from "@main/trust/workspace-trust";
import type { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { tEnglish } from "@shared/i18n/translate";
import { parsePermissionRules } from "@shared/permissions/permission-rules";
import type { DiagnosticsReport, DiagnosticsWorkspace } from "@shared/system/diagnostics-report";
import { errorCode, errorMessage } from "@shared/util/errors";
import { readPathKind } from "./path-kind";
import { reportModelsReadFailure, summarizeProviders } from "./provider-summary";

const ORU_VERSION_TIMEOUT_MS = 10_000;

/** Problems are part of the report; they don't fail it. */
export async function collectDiagnostics(
  app: ShellApp,
  workspaces: WorkspaceManager,
): Promise<DiagnosticsReport> {
  const settings = await loadAppSettings(workspaces);
  const cli = await getOruCli();
  const findings = {
    app: describeApp(app),
    oruBinary: await describeBinary(cli),
    oruVersion: cli.found ? await readOruVersion(workspaces) : null,
    workspaces: await listWorkspaces(workspaces),
    ...(await readProviders(cli)),
    permissions: {
      mode: settings.permissionMode,
      ...(await readGlobalRuleCount()),
      workspace: await buildWorkspaceRulesStatus(workspaces),
    },
    storage: await describeStorage(cli),
    recentErrors: appLog.getRecent().filter(({ level }) => level !== "info"),
  };
  return { generatedAt: Date.now(), ...findings };
}

function describeApp(app: ShellApp): DiagnosticsReport["app"] {
  const { shell, browser, node } = app.getVersions();
  return {
    version: app.version,
    shellVersion: shell,
    browserEngineVersion: browser ?? "unknown",
    runtimeVersion: node,
    platform: process.platform,
  };
}

async function describeBinary(cli: OruCli): Promise<DiagnosticsReport["oruBinary"]> {
  const { source, rejectedOverride, pathEnv } = await getOruResolution();
  return {
    found: cli.found,
    script: cli.script,
    source,
    useNode: cli.useNode,
    nodeBinary: cli.node,
    nodeFound: cli.nodeFound,
    needsShell: cli.needsShell,
    rejectedOverride,
    failureReason: cli.failureReason && describeOruStartFailure(cli.failureReason, tEnglish),
    pathEntryCount: pathEnv.split(delimiter).filter(Boolean).length,
  };
}

async function readOruVersion(workspaces: WorkspaceManager): Promise<string | null> {
  const folder = workspaces.getActiveWorkspace()?.path ?? "";
  const cwd = (await readPathKind(folder)).isDirectory ? folder : getHomeDir() || process.cwd();
  const { success, output } = await runOruCli(["--version"], cwd, ORU_VERSION_TIMEOUT_MS);
  return (success && output.trim().split("\n")[0]?.trim()) || null;
}

function listWorkspaces(workspaces: WorkspaceManager): Promise<DiagnosticsWorkspace[]> {
  return Promise.all(
    workspaces.getWorkspaces().map(async ({ id, name, path }) => ({
      id,
      name,
      path,
      pathExists: (await readPathKind(path)).exists,
      trusted: workspaceTrustStore.isTrusted(path),
      oruStatus: workspaces.getOruManager(id)?.getStatus().status ?? "stopped",
    })),
  );
}

async function readProviders({ kind }: OruCli) {
  const read = await readModelsConfigFile(kind);
  if ("failure" in read) {
    return { providers: null, providersError: reportModelsReadFailure(read.location.name, read.failure) };
  }
  return {
    providers: summarizeProviders(read.config, { ...loadOruDotenv(), ...process.env }),
    providersError: null,
  };
}

async function readGlobalRuleCount() {
  try {
    const rules = parsePermissionRules(await readFile(getGlobalPermissionRulesPath(), "utf8"));
    return { globalRuleCount: rules.length, globalRulesError: null };
  } catch (error) {
    if (errorCode(error) === "ENOENT") return { globalRuleCount: 0, globalRulesError: null };
    return { globalRuleCount: null, globalRulesError: errorMessage(error) };
  }
}

async function describeStorage({ kind }: OruCli): Promise<DiagnosticsReport["storage"]> {
  const sessionsRoot = kind === "quon" ? getQuonSessionsRoot() : getSessionsRoot();
  return {
    guiDataDir: getGuiDataDir(),
    settingsPath: getSettingsPath(),
    sessionsRoot,
    sessionsRootExists: (await readPathKind(sessionsRoot)).exists,
  };
}
