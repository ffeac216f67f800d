import { cx } from "@renderer/kit/class-names";
import type { ReactNode } from "react";
import styles from "./extension-ui-dialog.module.css";

/** Floats over the chat while a question waits out of sight, and leads to it. */
export function PromptPill({ onClick, children }: { onClick(): void; children: ReactNode }) {
  return (
    <button type="button" className={cx("popover", styles.promptPill)} onClick={onClick}>
      {children}
    </button>
  );
}
