/*
 * Shows code through CodeLines, after taking off the closing note of a shortened file read, which
 * goes below in small italics.
 */
import type { CSSProperties, ReactNode } from "react";
import { CodeLines } from "./code-lines";
import { splitReadTruncationNote } from "./read-truncation-note";

interface LineNumberedCodeProps {
  content: string;
  language: string;
  onFirstLineClick?(): void;
}

/** For inside a `pre`. */
export function LineNumberedCode({ content, language, onFirstLineClick }: LineNumberedCodeProps) {
  const { code, note } = splitReadTruncationNote(content);
  // 120 lines give "3ch". The note is already split off and adds no line; empty code still counts
  // as one.
  const digits = String(code.split("\n").length).length;
  return (
    <>
      <span className="block" style={{ "--gutter": `${digits}ch` } as CSSProperties}>
        <CodeLines code={code} language={language} onFirstLineClick={onFirstLineClick} />
      </span>
      {note && <CodeNote>{note}</CodeNote>}
    </>
  );
}

/** Below the code: what was left out of it. */
export const CodeNote = ({ children }: { children: ReactNode }) => (
  <span className="quiet mt-1 block text-small/5 italic">{children}</span>
);
