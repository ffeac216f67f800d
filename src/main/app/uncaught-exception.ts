import { appLog } from "@main/log/app-log";
import { errorCode, errorMessage } from "@shared/util/errors";

/** The host lives on. A broken pipe only means that a child, or the launching terminal, has gone. */
export function handleUncaughtException(error: unknown): void {
  if (errorCode(error) === "EPIPE" || errorMessage(error).includes("EPIPE")) return;
  console.error("Uncaught exception:", error);
  appLog.error("app", "Uncaught exception", error);
}
