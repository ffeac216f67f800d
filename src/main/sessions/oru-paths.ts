import { join } from "node:path";
import { getHomeDir } from "@main/storage/app-data-paths";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { isPathWithin } from "@shared/files/path-within";

function storeRoot(agentDir: string | undefined, engineFolder: string): string {
  return join(agentDir || join(getHomeDir(), engineFolder, "agent"), "sessions");
}

export const getSessionsRoot = () => storeRoot(process.env.ORU_CODING_AGENT_DIR, ".oru");

export const getQuonSessionsRoot = () => storeRoot(process.env.QUON_CODING_AGENT_DIR, ".quon");

/** Both stores, Oru's first; one when both engines were pointed at the same folder. */
export function getSessionRoots(): string[] {
  return [...new Set([getSessionsRoot(), getQuonSessionsRoot()])];
}

export function engineForSessionPath(path: string): AgentEngineKind | null {
  if (isPathWithin(getSessionsRoot(), path)) return "oru";
  return isPathWithin(getQuonSessionsRoot(), path) ? "quon" : null;
}

/** The gate for every session file the page names, before the host opens, forks or deletes it. */
export function isWithinSessionRoots(path: string): boolean {
  return engineForSessionPath(path) !== null;
}

/** The engine that owns the session a start opens; null for a start that begins a new one. */
export function engineForBoundSession(options: {
  sessionPath?: string | null;
  forkSessionPath?: string | null;
}): AgentEngineKind | null {
  const bound = options.forkSessionPath || options.sessionPath;
  return bound ? engineForSessionPath(bound) : null;
}
