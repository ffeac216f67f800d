/*
 * Draws one subagent on a single line: its state mark, its agent, what it is busy with, and its
 * figures. The two formatters turn a missing, zero or negative number into an empty string, which
 * the row filters out before it joins the rest, so no stray dots appear. The status icon is
 * exported because the transcript's heading shows it too.
 */
import { cx } from "@renderer/kit/class-names";
import { StateMark } from "@renderer/kit/state-mark";
import type { SubagentStatus, SubagentTask } from "@shared/subagents/subagent-task";
import { useTranslation } from "react-i18next";
import styles from "./subagents.module.css";

const MINUTE_MS = 60_000;

function formatSubagentDuration(ms = 0): string {
  if (ms <= 0) return "";
  if (ms < 1000) return `${ms}ms`;
  if (ms < MINUTE_MS) return `${(ms / 1000).toFixed(1)}s`;
  // Both parts are rounded down, so the seconds stay below 60: 125,500 ms gives 2m5s.
  return `${Math.floor(ms / MINUTE_MS)}m${Math.floor((ms % MINUTE_MS) / 1000)}s`;
}

function formatSubagentTokens(count = 0): string {
  if (count <= 0) return "";
  if (count < 1000) return `${count}`;
  // One decimal below ten thousand, none from there on: 1,234 gives 1.2k and 12,345 gives 12k.
  return `${(count / 1000).toFixed(count < 10_000 ? 1 : 0)}k`;
}

export function SubagentStatusIcon({ status }: { status: SubagentStatus }) {
  const { t } = useTranslation();
  return <StateMark state={status} label={t(`chat.subagentPanel.status.${status}`)} />;
}

/** One subagent on one line; a button when it can be selected. */
export function SubagentTaskRow({ task, onSelect }: { task: SubagentTask; onSelect?(id: string): void }) {
  const { id, agent, label, status, currentTool, toolCount, tokens, durationMs } = task;
  const detail = currentTool || label;
  const statistics = [
    toolCount && `${toolCount}t`,
    formatSubagentTokens(tokens),
    formatSubagentDuration(durationMs),
  ];
  // Without `onSelect` the line is a plain div, so it takes no keyboard focus for nothing.
  const Line = onSelect ? "button" : "div";
  return (
    <Line
      className={cx("row", styles.row)}
      data-status={status}
      {...(onSelect && { type: "button", "data-task": id, onClick: () => onSelect(id) })}
    >
      <SubagentStatusIcon status={status} />
      <strong className="cut">{agent}</strong>
      {detail && (
        <>
          <span className="quiet -mx-1">·</span>
          <span className={cx("cut soft", currentTool && "code")}>{detail}</span>
        </>
      )}
      <span className="small quiet figures ml-auto">{statistics.filter(Boolean).join(" · ")}</span>
    </Line>
  );
}
