/*
 * Finds the session file that belongs to an agent of a workflow run. persistedSessionsOfRun
 * gathers the sessions whose name starts with the run's prefix, and findPersistedSession then
 * picks one of them by label, by prompt, or because there is no other candidate. The cached reader
 * is shared by the whole module, so a repeated call parses just the files that changed or were
 * forgotten.
 */
import { appLog } from "@main/log/app-log";
import { agentSessionPrefix } from "@main/sessions/files/session-name";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import type { PersistedSession } from "./agent-history";
import {
  LOG_SCOPE,
  MAX_SESSION_FILES_SEARCHED,
  MAX_TRUNCATION_WARNED_DIRS,
  PROMPT_MATCH_CHARS,
} from "./limits";
import { createPersistedSessionReader } from "./persisted-session-cache";
import { boundedString, only, stringValue } from "./values";
import { sessionFilesNewestFirst, workflowSessionsDir } from "./workflow-paths";

interface AgentSession extends PersistedSession {
  /**
   * What follows the run's prefix in the session's name, trimmed; it can be empty.
   */
  label: string;
}

const readPersistedSession = createPersistedSessionReader();
const truncationWarnedDirs = new Set<string>();

/** Once for a folder, not at every poll. */
function warnScanTruncated(sessionDir: string, available: number): void {
  if (truncationWarnedDirs.has(sessionDir)) return;
  // Keeps the set bounded. After the clearing, a folder that was warned about before can be warned
  // about once more.
  if (truncationWarnedDirs.size >= MAX_TRUNCATION_WARNED_DIRS) truncationWarnedDirs.clear();
  truncationWarnedDirs.add(sessionDir);
  const scanned = MAX_SESSION_FILES_SEARCHED;
  const message = `Transcript scan covered the ${scanned} newest of ${available} session files`;
  appLog.warn(LOG_SCOPE, message, { sessionDir, available, scanned });
}

export async function persistedSessionsOfRun(
  cwd: string,
  runId: string,
  engine: AgentEngineKind,
): Promise<AgentSession[]> {
  const sessionDir = await workflowSessionsDir(cwd, engine);
  const files = await sessionFilesNewestFirst(sessionDir);
  if (files.length > MAX_SESSION_FILES_SEARCHED) warnScanTruncated(sessionDir, files.length);
  const prefix = agentSessionPrefix(runId);
  const sessions: AgentSession[] = [];
  for (const file of files.slice(0, MAX_SESSION_FILES_SEARCHED)) {
    const session = await readPersistedSession(file);
    // A file without a named session reads as null and is skipped here as well.
    if (!session?.sessionName.startsWith(prefix)) continue;
    // The spread leaves the cached session without a label, but the history array is still the
    // cache's own, so callers must not change it.
    sessions.push({ ...session, label: session.sessionName.slice(prefix.length).trim() });
  }
  return sessions;
}

function sessionCarriesPrompt({ firstUserText, history }: PersistedSession, needle: string): boolean {
  return (
    firstUserText.includes(needle) ||
    history.some(({ role, text }) => role === "user" && text.includes(needle))
  );
}

/** The one of a run's sessions that is this agent's; null unless the evidence singles one out. */
export function findPersistedSession(
  sessions: AgentSession[],
  agent: Record<string, unknown>,
  agentCount: number,
): PersistedSession | null {
  // An empty prompt gives undefined. As a needle it would be found in any text and so match all
  // sessions.
  const needle = boundedString(agent.prompt, PROMPT_MATCH_CHARS);
  const withPrompt = (among: AgentSession[]) =>
    needle ? among.filter((session) => sessionCarriesPrompt(session, needle)) : [];
  const labelled = sessions.filter(({ label }) => label === stringValue(agent.label));
  // Two sessions with the same label are told apart by the prompt. When that fails too, the prompt
  // is looked for in all of the run's sessions, since a label may match none. An agent without a
  // label matches none by label.
  return (
    only(labelled) ??
    only(withPrompt(labelled)) ??
    only(withPrompt(sessions)) ??
    (agentCount === 1 ? only(sessions) : null)
  );
}
