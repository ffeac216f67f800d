import { PERMISSION_ENV } from "./permission-gate";
import { isPermissionMode, isWiderMode, type PermissionMode } from "./permission-mode";

/** How far an engine was told in its start that it may go. It learns of a change only in its next start. */
export interface EngineRights {
  mode: PermissionMode;
  folder: string;
  /** The folder's own rules may allow something. */
  trusted: boolean;
}

export function rightsIn(start: { cwd?: string; env?: Record<string, string> }): EngineRights | undefined {
  const { cwd: folder = "", env = {} } = start;
  const mode = env[PERMISSION_ENV.mode];
  return isPermissionMode(mode)
    ? { mode, folder, trusted: env[PERMISSION_ENV.workspaceTrusted] === "1" }
    : undefined;
}

/** What the user has done since to the rights of an engine; null when it still has those that they want. */
export function changeOfRights(
  held: EngineRights,
  wanted: Pick<EngineRights, "mode" | "trusted">,
): "widened" | "narrowed" | null {
  if (isWiderMode(held.mode, wanted.mode) || (held.trusted && !wanted.trusted)) return "narrowed";
  return held.mode === wanted.mode && held.trusted === wanted.trusted ? null : "widened";
}
