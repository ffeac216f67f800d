/** In the order the interface lists them. */
export const PERMISSION_MODES = ["plan-readonly", "ask-edits", "ask-commands", "trusted"] as const;

export type PermissionMode = (typeof PERMISSION_MODES)[number];

export const DEFAULT_PERMISSION_MODE: PermissionMode = "ask-edits";

export function isPermissionMode(value: unknown): value is PermissionMode {
  return PERMISSION_MODES.some((mode) => mode === value);
}
