import { getCodeEditorLanguageName, PLAIN_TEXT } from "@renderer/files/code-editor-language";
import { cx } from "@renderer/kit/class-names";
import { IconButton } from "@renderer/kit/icon-button";
import { CodeScroll } from "@renderer/markdown/code/code-scroll";
import { CopyButton } from "@renderer/markdown/code/copy-button";
import { CodeNote, LineNumberedCode } from "@renderer/markdown/code/line-numbered-code";
import { toolKind } from "@renderer/transcript/tool-kind";
import { isTextName } from "@renderer/util/clipboard";
import { ChevronDown } from "lucide-react";
import { useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useTranslation } from "react-i18next";
import type { PreparedMessage } from "../messages/message-grouping";
import messagesStyles from "../messages/messages.module.css";
import { SlipToggle } from "./slip";
import styles from "./slip.module.css";
import { toolCallSource } from "./tool-labels";

const MAX_CODE_RESULT_CHARS = 20_000;
const MAX_PLAIN_RESULT_CHARS = 2000;

export function ToolResultMessage({ message }: { message: PreparedMessage }) {
  const { t } = useTranslation();
  const { content, toolName = "", toolFile, toolCallArguments } = message;
  const language =
    toolKind(toolName) === "read" && toolFile ? getCodeEditorLanguageName(toolFile) : PLAIN_TEXT;
  const source = toolCallArguments !== undefined && toolCallSource(toolName, toolCallArguments, t);
  return (
    <div className={messagesStyles.answer}>
      {source && (
        <p className="code small quiet cut mb-1" data-tooltip={source}>
          {source}
        </p>
      )}
      <ResultSlip content={content} language={language} />
    </div>
  );
}

function ResultSlip({ content, language }: { content: string; language: string }) {
  const { t } = useTranslation();
  const [expanded, setExpanded] = useState(false);
  const slip = useRef<HTMLDivElement>(null);
  const [firstLine = ""] = content.split("\n", 1);
  const rest = content.slice(firstLine.length + 1);
  const showsCode = expanded && language !== PLAIN_TEXT;
  const headline = <span className="code cut">{firstLine}</span>;

  // The code view has another button than the closed row, and the focus must not fall between the two.
  function toggle(open: boolean) {
    flushSync(() => setExpanded(open));
    slip.current?.querySelector<HTMLElement>("[aria-expanded]")?.focus({ preventScroll: true });
  }

  function topLine() {
    if (!rest.trim()) return <p className={cx("pr-16", styles.slipHead)}>{headline}</p>;
    if (showsCode) {
      return (
        <IconButton
          icon={ChevronDown}
          size="short"
          className={styles.slipCollapse}
          label={t("common.collapse")}
          aria-expanded
          onClick={() => toggle(false)}
        />
      );
    }
    return (
      <SlipToggle open={expanded} onToggle={toggle}>
        {headline}
      </SlipToggle>
    );
  }

  return (
    <div ref={slip} className={styles.slip} data-slip>
      {topLine()}
      <CopyButton text={content} isText={isTextName(language)} />
      {showsCode && <CodeResultView content={content} language={language} onCollapse={() => toggle(false)} />}
      {expanded && !showsCode && (
        <CodeScroll className={cx(styles.slipBody, styles.slipText)}>
          {rest.length > MAX_PLAIN_RESULT_CHARS ? `${rest.slice(0, MAX_PLAIN_RESULT_CHARS)}\n…` : rest}
        </CodeScroll>
      )}
    </div>
  );
}

interface CodeResultViewProps {
  content: string;
  language: string;
  onCollapse(): void;
}

function CodeResultView({ content, language, onCollapse }: CodeResultViewProps) {
  const code = content.slice(0, MAX_CODE_RESULT_CHARS);
  return (
    <CodeScroll className="bg-md-pre-bg px-3 py-2" isText={isTextName(language)}>
      <LineNumberedCode content={code} language={language} onFirstLineClick={onCollapse} />
      {content.length > MAX_CODE_RESULT_CHARS && <CodeNote>…</CodeNote>}
    </CodeScroll>
  );
}
