import type { OruProcessStatus, OruResolutionSource } from "@shared/engine/oru-status";
import type { AppLogEntry } from "@shared/log/app-log-entry";
import type { PermissionMode } from "@shared/permissions/permission-mode";
import type { WorkspaceRulesStatus } from "@shared/permissions/permission-rules";

type ProviderKeyState = "none" | "env-set" | "env-missing" | "shell" | "literal";

export interface DiagnosticsProvider {
  name: string;
  modelCount: number;
  keyState: ProviderKeyState;
  /** Only for the two environment states. */
  envVar?: string;
}

export interface DiagnosticsWorkspace {
  id: string;
  name: string;
  path: string;
  pathExists: boolean;
  trusted: boolean;
  oruStatus: OruProcessStatus;
}

/** Made to be shared: always in English, and without any key. */
export interface DiagnosticsReport {
  generatedAt: number;
  app: {
    version: string;
    shellVersion: string;
    browserEngineVersion: string;
    runtimeVersion: string;
    platform: string;
  };
  oruBinary: {
    found: boolean;
    script: string;
    source: OruResolutionSource;
    useNode: boolean;
    nodeBinary: string;
    nodeFound: boolean;
    needsShell: boolean;
    /** A configured engine path that was refused. */
    rejectedOverride: string | null;
    failureReason: string | null;
    pathEntryCount: number;
  };
  oruVersion: string | null;
  workspaces: DiagnosticsWorkspace[];
  /** Null when the models file could not be read. */
  providers: DiagnosticsProvider[] | null;
  providersError: string | null;
  permissions: {
    mode: PermissionMode;
    /** Null when the file is not valid. */
    globalRuleCount: number | null;
    globalRulesError: string | null;
    workspace: WorkspaceRulesStatus;
  };
  storage: { guiDataDir: string; settingsPath: string; sessionsRoot: string; sessionsRootExists: boolean };
  recentErrors: AppLogEntry[];
}
