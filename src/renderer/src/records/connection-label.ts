import type { TextKey, Translate } from "@shared/i18n/translate";

/** How a workspace without a hosted connection stands to its records. `error` is that of its model's read. */
export function connectionLabel(error: string | null, connected: boolean, t: Translate): string {
  return t(labelKey(error, connected));
}

function labelKey(error: string | null, connected: boolean): TextKey {
  if (error === "offline") return "workspaceHub.offline";
  if (error === "access-denied") return "workspaceHub.accessRequired";
  if (error && error !== "disconnected") return "workspaceHub.connectionUnavailable";
  return connected ? "workspaceHub.connected" : "workspaceHub.local";
}
