import { EmptyState } from "@renderer/kit/empty-state";
import { IconButton } from "@renderer/kit/icon-button";
import { SideHead } from "@renderer/kit/side-head";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { useAppStore } from "@renderer/store/app-store";
import type { SubagentTask } from "@shared/subagents/subagent-task";
import { Bot, ChevronDown, ChevronRight, X } from "lucide-react";
import { useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useTranslation } from "react-i18next";
import { SubagentTaskRow } from "./subagent-row";
import { type MessagesView, SubagentTranscript } from "./subagent-transcript";
import styles from "./subagents.module.css";

const rowOf = (within: HTMLElement | null, id = "") =>
  within?.querySelector<HTMLElement>(`[data-task="${CSS.escape(id)}"]`);

/** Every subagent of the chat, or the transcript of the one that was chosen. */
export function SubagentPanel({ Messages, onClose }: { Messages: MessagesView; onClose(): void }) {
  const { t } = useTranslation();
  const tasks = useAppStore((state) => state.subagentTasks);
  const selectedId = useAppStore((state) => state.selectedSubagentTaskId);
  const selected = tasks.find(({ id }) => id === selectedId);
  const panel = useRef<HTMLElement>(null);

  // The button that was pressed goes with its screen, and would take the focus with it.
  function select(id: string | null) {
    flushSync(() => useAppStore.getState().selectSubagentTask(id));
    (rowOf(panel.current, selected?.id) ?? panel.current?.querySelector("button"))?.focus();
  }

  return (
    <section
      ref={panel}
      className="flex min-h-0 min-w-0 flex-1 flex-col"
      aria-label={t("chat.subagentPanel.title")}
    >
      {selected ? (
        <SubagentTranscript
          key={selected.id}
          task={selected}
          Messages={Messages}
          onBack={() => select(null)}
        />
      ) : (
        <SubagentTaskList tasks={tasks} onSelect={select} onClose={onClose} />
      )}
    </section>
  );
}

interface TaskListProps {
  tasks: SubagentTask[];
  onSelect(id: string): void;
  onClose(): void;
}

function SubagentTaskList({ tasks, onSelect, onClose }: TaskListProps) {
  const { t } = useTranslation();
  const [finishedOpen, setFinishedOpen] = useState(false);
  const running = tasks.filter(({ status }) => status === "running");
  const finished = tasks.filter(({ status }) => status !== "running");
  const Chevron = finishedOpen ? ChevronDown : ChevronRight;
  const list = useRef<HTMLDivElement>(null);
  // A row that finishes moves to the other section, which may be closed.
  useKeptFocus(
    list,
    ({ dataset }) =>
      rowOf(list.current, dataset.task) ?? list.current?.querySelector<HTMLElement>("[aria-expanded]"),
  );
  const rows = (shown: SubagentTask[]) =>
    shown.map((task) => <SubagentTaskRow key={task.id} task={task} onSelect={onSelect} />);

  return (
    <>
      <SideHead title={t("chat.subagentPanel.title")}>
        <IconButton
          icon={X}
          size="short"
          className="end"
          label={t("chat.subagentPanel.close")}
          onClick={onClose}
        />
      </SideHead>
      <div ref={list} className={`scroll ${styles.list}`}>
        {tasks.length === 0 && <EmptyState icon={Bot}>{t("chat.subagentPanel.empty")}</EmptyState>}
        {running.length > 0 && <h3 className="caption">{t("chat.subagentPanel.running")}</h3>}
        {rows(running)}
        {finished.length > 0 && (
          <button
            type="button"
            className="caption"
            aria-expanded={finishedOpen}
            onClick={() => setFinishedOpen(!finishedOpen)}
          >
            {t("chat.subagentPanel.finished")} <span className="figures">{finished.length}</span>
            <Chevron className="icon tiny" />
          </button>
        )}
        {finishedOpen && rows(finished)}
      </div>
    </>
  );
}
