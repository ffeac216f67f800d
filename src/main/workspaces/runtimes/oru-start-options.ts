import { resolveStartCli } from "@main/engine/lookup/oru-cli";
import {
  findLatestProjectSession,
  isSessionOf,
  projectSessions,
} from "@main/sessions/latest-project-session";
import { engineForBoundSession } from "@main/sessions/oru-paths";
import { inspectSessionContent, readSessionMetadataCached } from "@main/sessions/session-metadata";
import { loadAppSettings } from "@main/settings/settings-store";
import { applyPermissionModeToStartOptions } from "@main/trust/permission-layer";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { type OruStartOptions, withoutUndefined } from "@shared/engine/start-options";
import { pathGroupKey } from "@shared/files/path-compare";
import type { AppSettings } from "@shared/settings/default-settings";
import { sourceFolderOf } from "@shared/workspaces/workspace";
import { withRepoMap } from "../linked/repo-map";
import type { OpenTabs } from "./open-tabs";

/** Names the settings it wants instead of holding them, so that asking for a start takes no wait. */
export interface StartRequest extends OruStartOptions {
  /** Fill in the user's default provider, model and thinking level, unless the conversation has its own by now. */
  withDefaults?: boolean;
  /** Continue the folder's last session if the user prefers that, and nothing else names a session. */
  withResumePreference?: boolean;
}

/**
 * From what was asked for to what the engine is started with. `earlierStarts` are those of the folder's other
 * tabs: which files they take is known only once they are up.
 */
export async function prepareStartOptions(
  tabs: OpenTabs,
  runtime: { workspaceId: string; sessionPath: string | null },
  { withDefaults, withResumePreference, ...given }: StartRequest,
  earlierStarts: Promise<unknown>,
): Promise<OruStartOptions> {
  const settings = await loadAppSettings();
  const workspace = tabs.registry.require(runtime.workspaceId);
  const ownFile = given.forkSessionPath ? undefined : given.sessionPath || runtime.sessionPath;
  if (ownFile) tabs.assertNotBeingDeleted(ownFile);

  let options = withoutUndefined({ ...given, ...(ownFile && { sessionPath: ownFile }) });
  if (withDefaults && !(ownFile && (await hasOwnModel(tabs, ownFile))))
    options = applyStartDefaults(options, settings);
  if (withResumePreference) options = applyResumePreference(options, settings);

  // The session file decides which engine runs, and the permission switches differ between the engines.
  const engine = await engineForStartOptions(options);
  const cwd = options.cwd ?? workspace.path;
  if (resumesLatestSession(options)) {
    await earlierStarts;
    // Two engines must never write one file, so a start that would resume another tab's session begins anew.
    const isFree = (path: string) => !tabs.ownerOfFile(path) && !tabs.isBeingDeleted(path);
    options.continueSession = await mayContinue(engine, cwd, isFree);
  }
  options = applyPermissionModeToStartOptions(
    { ...options, cwd, engine },
    settings,
    sourceFolderOf(workspace),
  );
  return withRepoMap(workspace, options, tabs.resolveAgentResource);
}

export function resumesLatestSession(options: OruStartOptions): boolean {
  return options.continueSession === true && !options.sessionPath && !options.forkSessionPath;
}

/** Its engine may have been ended only to make room for others. */
async function hasOwnModel({ begunFiles }: OpenTabs, sessionPath: string): Promise<boolean> {
  return (
    begunFiles.has(pathGroupKey(sessionPath)) && (await inspectSessionContent(sessionPath)) === "non-empty"
  );
}

function applyStartDefaults(options: OruStartOptions, settings: AppSettings): OruStartOptions {
  return withoutUndefined({
    ...options,
    provider: options.provider ?? settings.defaultProvider ?? undefined,
    model: options.model ?? settings.defaultModel ?? undefined,
    defaultThinkingLevel: settings.defaultThinkingLevel ?? undefined,
    modelIsDefault: options.model ? undefined : true,
  });
}

function applyResumePreference(options: OruStartOptions, settings: AppSettings): OruStartOptions {
  const { continueSession, sessionPath, forkSessionPath, noSession } = options;
  const isDecided = continueSession !== undefined || sessionPath || forkSessionPath || noSession;
  return settings.resumeLastSession && !isDecided ? { ...options, continueSession: true } : options;
}

/** The engine that will really run: the session's own when it is installed, else the configured one. */
async function engineForStartOptions(options: OruStartOptions): Promise<AgentEngineKind> {
  const owner = options.engine ?? engineForBoundSession(options) ?? undefined;
  return (await resolveStartCli({ engine: owner })).kind;
}

/** An engine may take the newest file of the folder's directory, whosever it is, or the newest that has content. */
async function mayContinue(engine: AgentEngineKind, folder: string, isFree: (path: string) => boolean) {
  const latest = await findLatestProjectSession(engine, [folder]);
  const [newest] = await projectSessions(engine, [folder]);
  if (!newest) return true;
  const { header } = await readSessionMetadataCached(newest.path, newest.modifiedAt);
  const isOwn = await isSessionOf([folder]);
  return isOwn(header?.cwd) && isFree(newest.path) && (latest === null || isFree(latest));
}
