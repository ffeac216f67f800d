import { CopilotPresence, useSmallLauncher } from "@renderer/assistant/copilot-presence";
import { useCompactCopilot, useCopilotStore } from "@renderer/content/copilot-store";
import { cx } from "@renderer/kit/class-names";
import { useAppStore } from "@renderer/store/app-store";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { useRestoringView } from "../first-view";
import styles from "./assistant-frame.module.css";
import { Backdrop } from "./backdrop";

/** The window with Sefa beside it, or over it where there is no room for both. */
export function AssistantFrame({ children }: { children: ReactNode }) {
  const { t } = useTranslation();
  const compact = useCompactCopilot();
  const { open, setOpen } = useCopilotStore();
  const inChat = useAppStore((state) => state.currentView === "chat");
  // Her button stands elsewhere in another view.
  const restoringView = useRestoringView();
  const covered = compact && open;
  const besideButton = useSmallLauncher() ? styles.besideSmallButton : styles.besideButton;
  // Where the panel covers the page, nothing moves below it.
  const hasButton = !inChat && (!open || covered);
  return (
    <div className={styles.frame}>
      <div className={cx(styles.page, hasButton && besideButton)} inert={covered}>
        {children}
      </div>
      {covered && <Backdrop label={t("sefa.close")} onClose={() => setOpen(false)} />}
      {/* The chat has an assistant of its own, so there she is shown only when called. */}
      <div className={restoringView || (inChat && !open) ? "hidden" : "contents"}>
        <CopilotPresence compact={compact} />
      </div>
    </div>
  );
}
