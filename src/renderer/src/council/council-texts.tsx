/*
 * Renders the written parts of a council run, each as a heading, a status and a text that scrolls.
 * `MemberTexts` turns the run into one such block per member: from the partial texts while
 * consulting, and from the results once there are any. `CouncilText` holds no state and is also
 * used for the plan itself.
 */
import { cx } from "@renderer/kit/class-names";
import { Spinner } from "@renderer/kit/spinner";
import type { CouncilRun } from "@renderer/store/council/council-run";
import { councilAgentLabel } from "@shared/council/council-config";
import { useTranslation } from "react-i18next";
import styles from "./council.module.css";

/**
 * Looked up by a result's status; the colour is chosen apart from it, so timed out and errored
 * share the warning colour but not the words.
 */
const STATUS_KEYS = {
  contributed: "council.status.contributed",
  "timed-out": "council.status.timedOut",
  errored: "council.status.errored",
} as const;

/** What each member is writing, or has answered. */
export function MemberTexts({ run }: { run: CouncilRun }) {
  const { t } = useTranslation();
  // A member without a partial text counts as working, and as streaming from the first characters
  // on. For a result, an empty plan gives way to the error, so a failed member shows why.
  return (
    <div className={styles.councilMembers}>
      {run.phase === "consulting" &&
        run.members.map((id) => (
          <CouncilText
            key={id}
            live
            heading={councilAgentLabel(id)}
            status={t(run.partials[id] ? "council.status.streaming" : "council.status.working")}
            text={run.partials[id]}
          />
        ))}
      {run.results.map(({ id, status, plan, error }) => (
        <CouncilText
          key={id}
          heading={councilAgentLabel(id)}
          status={t(STATUS_KEYS[status])}
          ink={status === "contributed" ? "good" : "warn"}
          text={plan || error}
        />
      ))}
    </div>
  );
}

interface CouncilTextProps {
  heading: string;
  status: string;
  /**
   * Without it the status is drawn quiet, as for a text still being written.
   */
  ink?: "good" | "warn";
  /**
   * Undefined and empty are treated alike: heading and status stay, and the scrolling section is
   * left out, so the keyboard does not stop at an empty box.
   */
  text: string | undefined;
  /** Still being written: its end stays in view. */
  live?: boolean;
  tall?: boolean;
}

export function CouncilText({ heading, status, ink, text, live, tall }: CouncilTextProps) {
  return (
    <div className={styles.councilText}>
      <div className="mb-1 flex items-center gap-2">
        <h3 className="strong mr-auto">{heading}</h3>
        {live && <Spinner tiny className="text-tone" />}
        <span className={cx("small", ink ?? "quiet")}>{status}</span>
      </div>
      {text && (
        <section
          className={cx("scroll", live && styles.followsEnd, tall && styles.tall)}
          aria-label={heading}
          // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard has to be able to scroll it
          tabIndex={0}
        >
          <pre>{text}</pre>
        </section>
      )}
    </div>
  );
}
