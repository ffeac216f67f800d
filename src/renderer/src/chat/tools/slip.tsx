/*
 * Holds the shared pieces of a slip's top line: the toggle button with its chevron, and the
 * coloured status. The toggle keeps no state, but reports the opposite of open and waits for its
 * parent to pass it back.
 */
import { cx } from "@renderer/kit/class-names";
import { ChevronDown, ChevronRight } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import styles from "./slip.module.css";
import { type ToolCallStatus, toolCallStatusLabel } from "./tool-labels";

const STATUS_CLASSES = { running: styles.toolRunning, error: "bad", done: "good" };

export function Chevron({ open }: { open: boolean }) {
  const Icon = open ? ChevronDown : ChevronRight;
  return <Icon className="icon" />;
}

interface SlipToggleProps {
  open: boolean;
  onToggle(open: boolean): void;
  children: ReactNode;
}

/** The top line of a slip that opens. */
export function SlipToggle({ open, onToggle, children }: SlipToggleProps) {
  // The chat's scroll code also looks for aria-expanded on a click, to yield to the reader before
  // the slip changes height.
  return (
    <button type="button" className={styles.slipHead} aria-expanded={open} onClick={() => onToggle(!open)}>
      {children}
      <Chevron open={open} />
    </button>
  );
}

export function ToolStatus({ status }: { status: ToolCallStatus | null }) {
  const { t } = useTranslation();
  if (!status) return null;
  return (
    <span className={cx("small flex-none capitalize", STATUS_CLASSES[status])}>
      {toolCallStatusLabel(status, t)}
    </span>
  );
}
