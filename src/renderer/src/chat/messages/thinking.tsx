import { cx } from "@renderer/kit/class-names";
import { Spinner } from "@renderer/kit/spinner";
import { CopyButton } from "@renderer/markdown/code/copy-button";
import { MarkdownRenderer } from "@renderer/markdown/markdown-renderer";
import { useAppStore } from "@renderer/store/app-store";
import { useConversationPresentation } from "@renderer/store/interface/conversation-presentation";
import { effectiveSetting } from "@renderer/store/settings/settings-slice";
import { Brain } from "lucide-react";
import { useLayoutEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { isAtBottom } from "../scroll/scroll-anchor";
import { Chevron } from "../tools/slip";
import styles from "./messages.module.css";

export function useThinkingShown(): boolean {
  const technical = useConversationPresentation((state) => state.technicalDetails);
  return useAppStore((state) => technical && effectiveSetting(state, "showThinking"));
}

interface ThinkingProps {
  text: string;
  open: boolean;
  onToggle(open: boolean): void;
}

export function Thinking({ text, open, onToggle }: ThinkingProps) {
  const { t } = useTranslation();
  return (
    <div className={styles.thinking}>
      <div className="flex items-center gap-1">
        <button
          type="button"
          className={styles.thinkingHead}
          aria-expanded={open}
          onClick={() => onToggle(!open)}
        >
          <Brain className="icon" />
          <Chevron open={open} />
          {t("common.thinking")}
        </button>
        <CopyButton text={text} isText />
      </div>
      {open && (
        <div className={styles.thinkingText}>
          <MarkdownRenderer content={text} />
        </div>
      )}
    </div>
  );
}

/** Follows its end, unless the reader has scrolled up in it. */
export function LiveThinking({ text }: { text: string }) {
  const { t } = useTranslation();
  const box = useRef<HTMLDivElement>(null);
  const follows = useRef(true);

  useLayoutEffect(() => {
    if (text && follows.current && box.current) box.current.scrollTop = box.current.scrollHeight;
  }, [text]);

  return (
    <div className={styles.thinking}>
      <p className={styles.thinkingHead}>
        <Brain className="icon" />
        <Spinner tiny />
        {t("common.thinking")}
      </p>
      <div
        ref={box}
        className={cx("max-h-36 overflow-y-auto", styles.thinkingText)}
        onScroll={({ currentTarget }) => {
          follows.current = isAtBottom(currentTarget);
        }}
      >
        <MarkdownRenderer content={text} live />
      </div>
    </div>
  );
}
