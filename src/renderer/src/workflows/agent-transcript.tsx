/*
 * Draws what one agent of a workflow did: its prompt, its history entry by entry, and its result,
 * below a head with the ways back and to the clipboard. All of it comes in the one `agent` prop,
 * and parts that are empty are left out. When the history stems from the run alone, a notice
 * offers to switch on persisted sessions through the desktop bridge. Entries are wrapped in
 * `Gradual` and memoised, to keep the drawing of a long history cheap.
 */
import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { Gradual } from "@renderer/markdown/gradual";
import { MarkdownRenderer } from "@renderer/markdown/markdown-renderer";
import { formatIpcError } from "@renderer/util/ipc-error";
import type { WorkflowAgentDetail, WorkflowHistoryEntry } from "@shared/workflows/workflow-run";
import { memo, useState } from "react";
import { useTranslation } from "react-i18next";
import { BackButton, CopyButton, DottedLine, Preformatted, useEngineName } from "./pieces";
import { WorkflowResult } from "./result/workflow-result";
import styles from "./workflows.module.css";

/**
 * The lookup has no fallback, so a further transcript source needs its own key here.
 */
const TRANSCRIPT_SOURCE_KEYS = {
  "persisted-session": "workflows.transcript.sourceFullSession",
  "run-history": "workflows.transcript.sourceCapturedHistory",
  none: "workflows.transcript.sourceNone",
} as const;

/**
 * Text of these kinds keeps its spacing in a `pre`; text of the other kinds is read as Markdown.
 */
const PREFORMATTED_KINDS = ["toolCall", "toolResult", "error"];
/**
 * Entries with index 0 to 11 give `Gradual` no held height; from index 12 on they hold 6rem.
 */
const ENTRIES_DRAWN_AT_ONCE = 12;

export function AgentTranscript({ agent, onBack }: { agent: WorkflowAgentDetail; onBack(): void }) {
  const { t } = useTranslation();
  const { history, prompt, resultText, transcriptSource } = agent;
  const phase = agent.phase ?? t("workflows.transcript.defaultPhaseLabel");
  // A heading line with role and kind, then the text, and an empty line between entries. Tool
  // names, paths and diffs are not part of it. An empty history gives an empty string, which also
  // hides the copy button.
  const copied = history.map(({ role, kind, text }) => `${role} · ${kind}\n${text}`).join("\n\n");
  return (
    <div className="grid grid-cols-1 gap-4">
      <header className={`lineup ${styles.transcriptHead}`}>
        <BackButton label={t("workflows.transcript.backAriaLabel")} onBack={onBack} />
        <div className="fill">
          <h3 className="strong cut">{agent.label}</h3>
          <p className="small quiet cut mt-0.5">
            {t("workflows.transcript.subtitle", {
              phase,
              source: t(TRANSCRIPT_SOURCE_KEYS[transcriptSource]),
            })}
          </p>
        </div>
        {copied && <CopyButton text={copied} className="-mr-2" />}
      </header>
      {transcriptSource === "run-history" && <HistoryNotice />}
      {prompt && (
        <section className="card bg-wash">
          <h4 className="small quiet mb-1">{t("workflows.transcript.stepPromptLabel")}</h4>
          <p className="read wrap-anywhere whitespace-pre-wrap">{prompt}</p>
        </section>
      )}
      {history.length === 0 && <p className="quiet">{t("workflows.transcript.noTranscriptMessage")}</p>}
      {history.map((entry, index) => (
        <Gradual key={index} heldHeight={index < ENTRIES_DRAWN_AT_ONCE ? undefined : "6rem"}>
          <HistoryEntry {...entry} />
        </Gradual>
      ))}
      {resultText && (
        <section className="border-border border-t pt-3">
          <h4 className="small quiet mb-1">{t("workflows.transcript.stepResultLabel")}</h4>
          <WorkflowResult text={resultText} />
        </section>
      )}
    </div>
  );
}

/** Offers to have the extension keep whole sessions from now on. */
function HistoryNotice() {
  const { t } = useTranslation();
  // The name of the engine, not the agent whose transcript is shown.
  const agent = useEngineName();
  const [message, setMessage] = useState("");
  // Success and failure both end in `message`, which takes the place of the button until the
  // notice is mounted anew. If the formatted error is empty, a general text stands in.
  const enable = () =>
    oruDesktop.workflows.setPersistAgentSessions(true).then(
      () => setMessage(t("workflows.transcript.persistenceEnabled", { agent })),
      (error) => setMessage(formatIpcError(error) || t("workflows.transcript.settingsUpdateFailed")),
    );
  return (
    <Notice variant="warn">
      {t("workflows.transcript.historyNotice", { agent })}
      <span className="mt-2 block font-medium">
        {message || (
          <Button size="short" onClick={enable}>
            {t("workflows.transcript.enableFullTranscriptsButton")}
          </Button>
        )}
      </span>
    </Notice>
  );
}

/**
 * The entry is spread into props, so `memo` compares field by field: a new entry object with the
 * same plain values is not drawn again.
 */
const HistoryEntry = memo(function HistoryEntry(entry: WorkflowHistoryEntry) {
  const { i18n } = useTranslation();
  const { role, kind, text, toolName, path, diff, isError } = entry;
  // A missing timestamp becomes an invalid date, and the time is left out below. Without the NaN,
  // a null would turn into the epoch and be shown as a real time.
  const time = new Date(entry.timestamp ?? Number.NaN);
  // `data-error` holds the text "true" or "false" for a boolean and is absent for undefined, so a
  // style has to test its value, not its presence.
  return (
    <article className={styles.entry} data-error={isError}>
      <div className="lineup">
        <DottedLine>
          {role}
          {kind}
          {toolName && <span className="code soft">{toolName}</span>}
          {path && <span data-tooltip={path}>{path}</span>}
        </DottedLine>
        {!Number.isNaN(time.getTime()) && (
          <time className="end small quiet figures">{time.toLocaleTimeString(i18n.language)}</time>
        )}
      </div>
      {text &&
        (PREFORMATTED_KINDS.includes(kind) ? (
          <Preformatted limited text={text} />
        ) : (
          <MarkdownRenderer content={text} />
        ))}
      {diff && <Preformatted limited text={diff} />}
    </article>
  );
});
