import { cx } from "@renderer/kit/class-names";
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { type CodeLine, useColouredLines } from "./use-coloured-lines";
import "./code.css";

/** The unit in which long code is redrawn, and skipped by the browser while out of sight. */
const LINES_PER_SHEET = 50;

interface GutterProps {
  /** Stands before each line in place of its number. */
  sign?: string;
  onFirstLineClick?(): void;
}

/** Coloured rows, for inside a `pre`. */
export function CodeLines({
  code,
  language,
  sign,
  onFirstLineClick,
}: GutterProps & { code: string; language: string }) {
  const lines = useColouredLines(code, language);
  const starts = Array.from(
    { length: Math.ceil(lines.length / LINES_PER_SHEET) },
    (_, sheet) => sheet * LINES_PER_SHEET,
  );
  return starts.map((start) => (
    <Sheet
      key={start}
      start={start}
      lines={lines.slice(start, start + LINES_PER_SHEET)}
      sign={sign}
      onFirstLineClick={start === 0 ? onFirstLineClick : undefined}
    />
  ));
}

type SheetProps = GutterProps & { start: number; lines: CodeLine[] };

function isSameSheet(a: SheetProps, b: SheetProps): boolean {
  return (
    a.onFirstLineClick === b.onFirstLineClick &&
    a.lines.length === b.lines.length &&
    a.lines.every(({ text, html }, index) => text === b.lines[index]?.text && html === b.lines[index].html)
  );
}

const Sheet = memo(function Sheet({ start, lines, sign, onFirstLineClick }: SheetProps) {
  const { t } = useTranslation();
  const firstRow = onFirstLineClick && { onClick: onFirstLineClick, "data-tooltip": t("common.collapse") };
  return (
    <span
      className={cx("code-sheet", start > 0 && "skippable")}
      style={{ containIntrinsicHeight: `${lines.length}lh` }}
    >
      {lines.map(({ text, html }, index) => (
        <span key={index} className="code-line" {...(index === 0 && firstRow)}>
          <i aria-hidden={!sign}>{sign ?? start + index + 1}</i>
          {html ? (
            // Safe: the highlighter escapes all of the code.
            <span dangerouslySetInnerHTML={{ __html: html }} />
          ) : (
            text || " "
          )}
        </span>
      ))}
    </span>
  );
}, isSameSheet);
