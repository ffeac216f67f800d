import { t } from "@shared/i18n/translate";
import { inBatches } from "@shared/util/batches";
import { memo } from "react";
import { Gradual } from "../list/gradual";
import { useColouredLines } from "./use-coloured-lines";
import "./code.css";

/** The unit in which long code is drawn, and skipped by the browser while out of sight. */
const LINES_PER_SHEET = 50;

interface CodeLinesProps {
  code: string;
  language: string;
  /** Stands before each line in place of its number. */
  sign?: string;
  onFirstLineClick?(): void;
}

/** Coloured lines beside a gutter, for inside a `pre`. */
export function CodeLines({ code, language, sign, onFirstLineClick }: CodeLinesProps) {
  return inBatches(useColouredLines(code, language), LINES_PER_SHEET).map((lines, index) => {
    const firstPlain = lines.findIndex(({ html }) => html === undefined);
    const coloured = firstPlain < 0 ? lines : lines.slice(0, firstPlain);
    return (
      <Gradual key={index} className="code-sheet" heldHeight={index > 0 ? `${lines.length}lh` : undefined}>
        <Sheet
          gutter={lines.map((_, line) => sign ?? index * LINES_PER_SHEET + line + 1).join("\n")}
          markup={coloured.map(({ html }) => `${html}\n`).join("")}
          plain={lines
            .slice(coloured.length)
            .map(({ text }) => `${text}\n`)
            .join("")}
        />
        {index === 0 && onFirstLineClick && (
          <span
            className="code-first-line"
            aria-hidden
            data-tooltip={t("common.collapse")}
            onClick={onFirstLineClick}
          />
        )}
      </Gradual>
    );
  });
}

/** `markup` is the highlighter's, which escapes all of the code; what it hasn't reached follows as `plain` text. */
const Sheet = memo(function Sheet({ gutter, markup, plain }: Record<"gutter" | "markup" | "plain", string>) {
  return (
    <>
      <span className="code-gutter">{gutter}</span>
      <span>
        <span dangerouslySetInnerHTML={{ __html: markup }} />
        {plain}
      </span>
    </>
  );
});
