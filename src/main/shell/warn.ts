/*
 * Sends warnings to the application log under the "shell" label.
 */
import { appLog } from "@main/log/app-log";

export function warn(message: string, detail?: unknown): void {
  appLog.warn("shell", message, detail);
}
