import { t } from "@shared/i18n/translate";
import type { ActivityNotification } from "./workspace-activity";

const NOTIFICATION_KEYS = {
  completed: "notifications.completed",
  failed: "notifications.failed",
  "needs-approval": "notifications.needs-approval",
} as const;

interface NotifySituation {
  enabled: boolean;
  windowFocused: boolean;
  eventWorkspaceId: string | null;
  activeWorkspaceId: string | null;
}

/** About everything the user is not looking at. */
export function shouldNotify({
  enabled,
  windowFocused,
  eventWorkspaceId,
  activeWorkspaceId,
}: NotifySituation): boolean {
  if (!enabled || !eventWorkspaceId) return false;
  return !windowFocused || eventWorkspaceId !== activeWorkspaceId;
}

export function notificationBody(kind: ActivityNotification["kind"], opensSession: boolean): string {
  const body = t(NOTIFICATION_KEYS[kind]);
  return opensSession ? t("notifications.withSession", { body }) : body;
}
