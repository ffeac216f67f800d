/*
 * Gives each permission mode an icon and a translated description; the mode becomes part of the
 * text key, so ask-edits reads permissionMode.ask-edits.description, with the agent filled in.
 */
import type { Translate } from "@shared/i18n/translate";
import type { PermissionMode } from "@shared/permissions/permission-mode";
import { Eye, type LucideIcon, Shield, ShieldAlert, SquareTerminal } from "lucide-react";

export const PERMISSION_MODE_ICONS: Record<PermissionMode, LucideIcon> = {
  "plan-readonly": Eye,
  "ask-edits": Shield,
  "ask-commands": SquareTerminal,
  trusted: ShieldAlert,
};

export function getPermissionModeDescription(
  translate: Translate,
  mode: PermissionMode,
  agent: string,
): string {
  return translate(`permissionMode.${mode}.description`, { agent });
}
