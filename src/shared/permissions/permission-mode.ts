/** In the order the interface lists them, each wider than the one before. */
export const PERMISSION_MODES = ["plan-readonly", "ask-edits", "ask-commands", "trusted"] as const;

export type PermissionMode = (typeof PERMISSION_MODES)[number];

export const DEFAULT_PERMISSION_MODE: PermissionMode = "ask-edits";

export function isWiderMode(mode: PermissionMode, other: PermissionMode): boolean {
  return PERMISSION_MODES.indexOf(mode) > PERMISSION_MODES.indexOf(other);
}

export function isPermissionMode(value: unknown): value is PermissionMode {
  return PERMISSION_MODES.some((mode) => mode === value);
}
