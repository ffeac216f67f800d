/*
 * Shows the text that a run or a step returned, with a button that copies it unchanged. The text
 * is parsed as JSON, and what does not parse is drawn as Markdown. Each entry of a top-level
 * object becomes a section of its own, while another JSON value fills a single section under a
 * general label.
 */
import { MarkdownRenderer } from "@renderer/markdown/markdown-renderer";
import { isObject } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { FileText } from "lucide-react";
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { CopyButton } from "../pieces";
import { resultLabel, resultShape } from "./result-rules";
import { ResultValue } from "./result-value";

/** The result of a run or a step as a document: JSON in sections, any other text as a report. */
export const WorkflowResult = memo(function WorkflowResult({ text }: { text: string }) {
  const { t } = useTranslation();
  // Undefined stands for text that is not JSON. Null is a JSON value and gets a section.
  const value = parseJson(text);
  // The list is empty only for `{}`, which is what the message for an empty object relies on.
  const sections = isObject(value)
    ? Object.entries(value)
    : [[t("workflows.result.outputLabel"), value] as const];

  // `{"a":1,"b":2}` reads as two sections, `[1,2,3]` as three items.
  function subLine() {
    if (value === undefined) return t("workflows.result.markdownReport");
    return isObject(value)
      ? t("workflows.result.sectionCount", { count: sections.length })
      : resultShape(value);
  }

  return (
    <div className="grid grid-cols-1 gap-4">
      <header className="lineup">
        <FileText className="icon text-dim" />
        <strong className="font-medium">{t("workflows.result.outputTitle")}</strong>
        <span className="small quiet cut">{subLine()}</span>
        <CopyButton text={text} className="end -mr-2" />
      </header>
      {sections.length === 0 && <p className="quiet">{t("workflows.result.emptyObject")}</p>}
      {value === undefined ? (
        <MarkdownRenderer content={text} />
      ) : (
        sections.map(([key, section]) => <ResultSection key={key} label={key} value={section} />)
      )}
    </div>
  );
});

/**
 * Each section starts again at depth 0 and so has the full nesting to itself.
 */
function ResultSection({ label, value }: { label: string; value: unknown }) {
  return (
    <section>
      <div className="lineup mb-1">
        <h4 className="strong cut">{resultLabel(label)}</h4>
        <span className="end small quiet figures">{resultShape(value)}</span>
      </div>
      <ResultValue value={value} depth={0} />
    </section>
  );
}
