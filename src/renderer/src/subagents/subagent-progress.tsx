import { IconButton } from "@renderer/kit/icon-button";
import { Row } from "@renderer/kit/row";
import { Spinner } from "@renderer/kit/spinner";
import { useAppStore } from "@renderer/store/app-store";
import { useConversationPresentation } from "@renderer/store/interface/conversation-presentation";
import { stripSubagentTasks, summarizeSubagentTasks } from "@shared/subagents/task-list";
import { stripAnsi } from "@shared/util/strip-ansi";
import { Bot, ChevronDown, ChevronUp } from "lucide-react";
import { memo, useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { SubagentTaskRow } from "./subagent-row";
import styles from "./subagents.module.css";

const HIDE_DELAY_MS = 1200;
const MAX_VISIBLE_ROWS = 4;
/** What the extension says of its own commands, shown while there are no rows. */
const STATUS_KEYS = ["subagent-slash", "subagent-slash-text", "subagents-edit"];

function openTasksPanel(): void {
  // The calm chat shows no side panel.
  useConversationPresentation.setState({ technicalDetails: true });
  void useAppStore.getState().setChatSidePanel("tasks");
}

/** The subagents that run, and those that this turn started. */
function useStripTasks(isStreaming: boolean) {
  const tasks = useAppStore((state) => state.subagentTasks);
  const [turn, setTurn] = useState({ isStreaming, known: new Set<string>() });
  if (turn.isStreaming !== isStreaming) {
    setTurn({ isStreaming, known: isStreaming ? new Set(tasks.map(({ id }) => id)) : turn.known });
  }
  return stripSubagentTasks(tasks, turn.known);
}

/** The strip on the composer's top edge. */
export const SubagentProgress = memo(function SubagentProgress() {
  const { t } = useTranslation();
  const isStreaming = useAppStore((state) => state.isStreaming);
  const statuses = useAppStore((state) => state.extensionStatuses);
  const tasks = useStripTasks(isStreaming);
  const [shape, setShape] = useState<"hidden" | "collapsed" | "expanded">("hidden");

  const statusLines = STATUS_KEYS.flatMap((key) => statuses[key] || []).map(stripAnsi);
  const { running, failed } = summarizeSubagentTasks(tasks);
  const total = tasks.length || statusLines.length;
  const hasContent = running > 0 || (isStreaming && tasks.length > 0) || statusLines.length > 0;

  if (hasContent && shape === "hidden") setShape("collapsed");
  const lingers = !hasContent && shape !== "hidden";
  useEffect(() => {
    if (!lingers) return;
    const timer = setTimeout(() => setShape("hidden"), HIDE_DELAY_MS);
    return () => clearTimeout(timer);
  }, [lingers]);
  if (shape === "hidden" || total === 0) return null;

  function summary() {
    if (running > 0) return t("chat.subagentProgress.running", { count: running });
    if (failed > 0) return t("chat.subagentProgress.finishedWithFailures", { count: total, failed });
    if (tasks.some(({ status }) => status === "stopped")) return t("chat.subagentPanel.status.stopped");
    return t("chat.subagentProgress.done", { count: total });
  }
  const expanded = shape === "expanded";
  const scrolls = total > MAX_VISIBLE_ROWS;

  return (
    <div className={styles.strip} data-running={running > 0}>
      <div className="lineup close">
        <Row
          className="fill"
          lead={running > 0 ? <Spinner className="running" /> : <Bot className="icon" />}
          label={summary()}
          data-tooltip={t("chat.subagentProgress.openPanel")}
          onClick={openTasksPanel}
        />
        <IconButton
          icon={expanded ? ChevronDown : ChevronUp}
          size="short"
          label={summary()}
          aria-expanded={expanded}
          onClick={() => setShape(expanded ? "collapsed" : "expanded")}
        />
      </div>
      {expanded && (
        <div className={scrolls ? "scroll max-h-28" : "overflow-hidden"} tabIndex={scrolls ? 0 : undefined}>
          {tasks.length > 0
            ? tasks.map((task) => <SubagentTaskRow key={task.id} task={task} />)
            : statusLines.map((line, index) => (
                <p key={index} className="code soft cut px-2 leading-7">
                  {line}
                </p>
              ))}
        </div>
      )}
    </div>
  );
});
