/*
 * Shows what the engine is doing and what waits on it. One part turns the engine's status into a
 * dot and a text; the other appears piece by piece as a turn streams, messages queue or prompts
 * wait elsewhere. Both read the store directly, so neither needs props.
 */
import { useEngineLabel } from "@renderer/engine/use-engine-label";
import { Spinner } from "@renderer/kit/spinner";
import { openRuntime, useQuestionsElsewhere } from "@renderer/sessions/live-runtimes";
import { useAppStore } from "@renderer/store/app-store";
import {
  countPromptsWaitingElsewhere,
  formatPromptsWaiting,
} from "@renderer/store/workspaces/activity-slice";
import { useTranslation } from "react-i18next";
import styles from "../status-bar.module.css";

/**
 * The keys are the values that oruStatus can take; a new status needs an entry here, or the lookup
 * gives t no key.
 */
const STATUS_TEXTS = {
  running: "statusBar.oruRunning",
  starting: "statusBar.oruStarting",
  error: "statusBar.oruError",
  stopped: "statusBar.oruStopped",
} as const;

export function EngineState() {
  const { t } = useTranslation();
  const agent = useEngineLabel();
  const status = useAppStore((state) => state.oruStatus);
  const pid = useAppStore((state) => state.oruPid);
  return (
    <span className="status-item">
      <i className={styles.engineDot} data-status={status} />
      <span className="cut">{t(STATUS_TEXTS[status], { agent, pid })}</span>
    </span>
  );
}

/** The running turn, the messages queued behind it, and the questions that wait in other workspaces. */
export function InFlight() {
  const { t } = useTranslation();
  const agent = useEngineLabel();
  const isStreaming = useAppStore((state) => state.isStreaming);
  // Selecting the length instead of the array renders again only when the number changes.
  const steers = useAppStore((state) => state.pendingSteering.length);
  const followUps = useAppStore((state) => state.pendingFollowUp.length);
  const activeId = useAppStore((state) => state.activeWorkspace?.id);
  const waiting = useAppStore((state) => countPromptsWaitingElsewhere(state.pendingPromptCounts, activeId));
  // The count above comes from the store and this target from the live runtimes, so there can be a
  // count with nothing to open; the click then does nothing.
  const next = useQuestionsElsewhere().find(({ runtime }) => runtime.workspaceId !== activeId);

  return (
    <>
      {isStreaming && (
        <span className="status-item">
          <Spinner tiny />
          {t("statusBar.streaming")}
        </span>
      )}
      {steers > 0 && <Waiting text={t("statusBar.steerQueued", { count: steers })} />}
      {followUps > 0 && <Waiting text={t("statusBar.followUpQueued", { count: followUps })} />}
      {waiting > 0 && (
        <button
          type="button"
          className="status-item warn"
          data-tooltip={t("statusBar.waitingOnPromptElsewhere", { agent })}
          onClick={() => next && openRuntime(next)}
        >
          <span className="cut">{formatPromptsWaiting(waiting)}</span>
        </button>
      )}
    </>
  );
}

function Waiting({ text }: { text: string }) {
  return (
    <span className="status-item warn">
      <span className="cut">{text}</span>
    </span>
  );
}
