/*
 * Decides how the start of an engine ends: ready, aborted, crashed or timed out. `awaitReady`
 * sends a probe at once and repeats it at an interval, while listeners on the connection, the
 * abort signal and a deadline compete to call `finish`. That stops the timers, drops the
 * subscriptions and resolves the promise, which never rejects: failures arrive as outcomes. The
 * waiting notice only reports and leaves the race open.
 */
import { appLog } from "@main/log/app-log";
import { t } from "@shared/i18n/translate";
import { STARTUP_PROBE_INTERVAL_MS } from "../limits";
import type { EngineConnection } from "./engine-connection";

export interface OruStartupTimeouts {
  waitingNoticeMs: number;
  readyMs: number;
}

export type StartupOutcome =
  | { kind: "ready" }
  | { kind: "aborted" }
  | { kind: "crashed"; reason: string }
  | { kind: "timeout"; describe(stderr: string): string };

interface StartupHooks {
  signal: AbortSignal;
  onWaiting(): void;
  /** Runs before the engine's next line is handled, which a promise could not ensure. */
  onReady(): void;
}

/** Names only what the streams showed. */
function describeStartupTimeout(seconds: number, sawOutput: boolean, detail: string): string {
  if (sawOutput) {
    const message = t("errors.oru.startupTimeoutBusy", { seconds });
    return detail ? t("errors.oru.startupTimeoutBusyWithStderr", { message, detail }) : message;
  }
  return detail
    ? t("errors.oru.startupTimeoutSilentWithStderr", { seconds, detail })
    : t("errors.oru.startupTimeoutSilentNoOutput", { seconds });
}

/** Probes a fresh child until it answers, ends or runs out of time. */
export function awaitReady(
  connection: EngineConnection,
  { waitingNoticeMs, readyMs }: OruStartupTimeouts,
  { signal, onWaiting, onReady }: StartupHooks,
): Promise<StartupOutcome> {
  const spawnedAt = Date.now();
  return new Promise((resolve) => {
    const timers = [
      setInterval(() => connection.probe(), STARTUP_PROBE_INTERVAL_MS),
      setTimeout(noticeWaiting, waitingNoticeMs),
      setTimeout(timeOut, readyMs),
    ];
    const subscriptions = [
      connection.on("ready", () => {
        console.log(`[Oru] Ready after ${Date.now() - spawnedAt}ms`);
        // Finishing first removes this listener, so a second ready signal can't run `onReady`
        // again. Code awaiting the promise still resumes only after `onReady`, because promise
        // callbacks run later.
        finish({ kind: "ready" });
        onReady();
      }),
      connection.on("spawn-error", (error) => {
        console.error("[Oru] Spawn error:", error.message);
        appLog.error("oru", "Spawn error", error);
        finish({ kind: "crashed", reason: `${t("errors.oru.spawnError", { detail: error.message })}\n` });
      }),
      connection.on("exit", ({ code }) => {
        // Exit code 0, or null after a signal, gives an empty reason; code 1 gives the translated
        // message.
        finish({ kind: "crashed", reason: code ? t("errors.oru.exitedBeforeReady", { code }) : "" });
      }),
    ];
    signal.addEventListener("abort", () => finish({ kind: "aborted" }));
    connection.probe();

    function noticeWaiting() {
      const stdout = connection.sawOutput ? "active" : "silent";
      console.log(
        `[Oru] Running but not ready after ${waitingNoticeMs}ms (stdout ${stdout}); waiting up to ${readyMs}ms`,
      );
      onWaiting();
    }

    function timeOut() {
      // A function, because the stderr text is supplied by whoever builds the message; `sawOutput`
      // is read at that moment too.
      const describe = (stderr: string) =>
        describeStartupTimeout(readyMs / 1000, connection.sawOutput, stderr);
      finish({ kind: "timeout", describe });
    }

    function finish(outcome: StartupOutcome) {
      // In Node `clearTimeout` also stops the interval, so one loop covers all three timers.
      for (const timer of timers) clearTimeout(timer);
      for (const unsubscribe of subscriptions) unsubscribe();
      // An abort after the outcome gets here again, but a settled promise ignores it.
      resolve(outcome);
    }
  });
}
