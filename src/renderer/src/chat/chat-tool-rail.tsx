/*
 * Draws a column of icon buttons that open and close the panels, with each pressed state read from
 * the app store. Review and terminal have a boolean and an action of their own, so they can be
 * open together with anything else. Files, diff and tasks share the single `chatSidePanel` value,
 * so opening one of them replaces another. A click only writes to the store; the new state comes
 * back through the selectors and redraws the buttons.
 */
import { Badge } from "@renderer/kit/badge";
import { IconButton } from "@renderer/kit/icon-button";
import { useLabelWithShortcut } from "@renderer/shortcuts/active-shortcuts";
import { useAppStore } from "@renderer/store/app-store";
import { countRunningSubagentTasks } from "@shared/subagents/task-list";
import { FileDiff, FolderTree, ListChecks, type LucideIcon, ShieldCheck, Terminal } from "lucide-react";
import { useTranslation } from "react-i18next";
import styles from "./chat-tool-rail.module.css";

/** The toggles of the panels beside the technical chat. */
export function ChatToolRail() {
  const { t } = useTranslation();
  const reviewOpen = useAppStore((state) => state.reviewOpen);
  const terminalOpen = useAppStore((state) => state.terminalOpen);
  const sidePanel = useAppStore((state) => state.chatSidePanel);
  // Counted inside the selector, so that a change in the tasks redraws the rail only when the
  // number differs.
  const running = useAppStore((state) => countRunningSubagentTasks(state.subagentTasks));
  const diffTitle = useLabelWithShortcut(t("chat.toolbar.diffViewer"), "diff");
  const { toggleReview, toggleTerminal, setChatSidePanel } = useAppStore.getState();

  // With "diff" open, a click on diff passes null and closes it, while a click on files passes
  // "files", which takes the place of diff.
  const toggles = (panel: typeof sidePanel) => ({
    active: sidePanel === panel,
    onClick: () => setChatSidePanel(sidePanel === panel ? null : panel),
  });

  return (
    <div className={styles.rail}>
      <RailButton
        icon={ShieldCheck}
        title={t("chat.toolbar.reviewPanel")}
        active={reviewOpen}
        onClick={toggleReview}
      />
      <RailButton icon={FolderTree} title={t("chat.toolbar.fileTree")} {...toggles("files")} />
      <RailButton icon={FileDiff} title={diffTitle} {...toggles("diff")} />
      <RailButton
        icon={ListChecks}
        title={t("chat.toolbar.subagents")}
        badge={running}
        badgeLabel={t("chat.toolbar.subagentsRunning", { count: running })}
        {...toggles("tasks")}
      />
      <RailButton
        icon={Terminal}
        title={t("chat.toolbar.terminal")}
        active={terminalOpen}
        onClick={toggleTerminal}
      />
    </div>
  );
}

interface RailButtonProps {
  icon: LucideIcon;
  active: boolean;
  onClick(): void;
  title: string;
  badge?: number;
  badgeLabel?: string;
}

/**
 * With `badge` at 2 the accessible label is `badgeLabel` and the tooltip stays `title`; at 0, or
 * without a badge, both are `title` and no count is drawn.
 */
function RailButton({ icon, active, onClick, title, badge = 0, badgeLabel = title }: RailButtonProps) {
  return (
    <IconButton
      icon={icon}
      label={badge > 0 ? badgeLabel : title}
      tooltip={title}
      aria-pressed={active}
      onClick={onClick}
      data-tooltip-side="left"
    >
      {badge > 0 && <Badge variant="count">{badge}</Badge>}
    </IconButton>
  );
}
