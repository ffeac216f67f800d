/*
 * Wraps coloured code in a span whose `--gutter` is as wide as the highest line number.
 */
import type { CSSProperties } from "react";
import { CodeLines } from "./code-lines";

interface LineNumberedCodeProps {
  content: string;
  language: string;
  onFirstLineClick?(): void;
}

/** For inside a `pre`. */
export function LineNumberedCode({ content, language, onFirstLineClick }: LineNumberedCodeProps) {
  // 120 lines give "120" and so 3ch; empty content still counts as one line and gives 1ch.
  const digits = String(content.split("\n").length).length;
  return (
    <span className="numbered-code" style={{ "--gutter": `${digits}ch` } as CSSProperties}>
      <CodeLines code={content} language={language} onFirstLineClick={onFirstLineClick} />
    </span>
  );
}
