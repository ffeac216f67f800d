/*
 * Draws one tool call as a slip: a top line with title, edit totals, run time and status, and a
 * body that opens below it. An edit's body is a diff; other calls show the same text that the copy
 * button takes. A result, if there is one, follows in a panel of its own.
 */
import { getCodeEditorLanguageName } from "@renderer/files/code-editor-language";
import { cx } from "@renderer/kit/class-names";
import { CodeScroll } from "@renderer/markdown/code/code-scroll";
import { CopyButton } from "@renderer/markdown/code/copy-button";
import type { ChatToolCall } from "@renderer/transcript/chat-types";
import {
  type EditBlock,
  editStats,
  parseEdits,
  toolCallCopyText,
  toolCallFile,
} from "@renderer/transcript/tool-arguments";
import { toolKind } from "@renderer/transcript/tool-kind";
import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { EditDiff } from "./edit-diff";
import { SlipToggle, ToolStatus } from "./slip";
import styles from "./slip.module.css";
import { formatRunTime, toolCallStatus, toolCallTitle } from "./tool-labels";

export function ToolCallBadge({ toolCall }: { toolCall: ChatToolCall }) {
  const { t } = useTranslation();
  const { name, arguments: args, result, durationMs, isExecuting } = toolCall;
  // Null means that there is no diff to show, which decides the totals, the kind of body and
  // whether the slip starts open.
  const edits = useMemo(() => (toolKind(name) === "edit" ? parseEdits(args) : null), [name, args]);
  // Only the first render counts here: a slip that starts closed stays so until toggled, even if
  // edits turn up later.
  const [expanded, setExpanded] = useState(edits !== null);
  const copyText = toolCallCopyText(toolCall);

  // A duration of 0 still shows, as it is compared with undefined, whereas an empty result adds no
  // panel.
  return (
    <div className={styles.slip} data-slip>
      <SlipToggle open={expanded} onToggle={setExpanded}>
        <span className="code cut">{toolCallTitle(toolCall, t)}</span>
        {edits && <EditTotals edits={edits} />}
        {durationMs !== undefined && !isExecuting && (
          <span className="small quiet">{formatRunTime(durationMs)}</span>
        )}
        <ToolStatus status={toolCallStatus(toolCall)} />
      </SlipToggle>
      <CopyButton text={copyText} />
      {expanded && edits && (
        <EditDiff blocks={edits} language={getCodeEditorLanguageName(toolCallFile(name, args) ?? "")} />
      )}
      {expanded && !edits && (
        <CodeScroll className={cx(styles.slipBody, styles.slipText)}>{copyText}</CodeScroll>
      )}
      {expanded && result && (
        <CodeScroll className={cx(styles.slipBody, styles.slipText)}>{result}</CodeScroll>
      )}
    </div>
  );
}

function EditTotals({ edits }: { edits: EditBlock[] }) {
  const { added, removed } = editStats(edits);
  return (
    <span className="code small flex-none">
      <span className="good">{`+${added}`}</span> <span className="bad">{`-${removed}`}</span>
    </span>
  );
}
