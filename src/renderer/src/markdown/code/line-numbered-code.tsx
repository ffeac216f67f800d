import type { CSSProperties } from "react";
import styles from "./code.module.css";
import { CodeLines } from "./code-lines";

interface LineNumberedCodeProps {
  content: string;
  language: string;
  onFirstLineClick?(): void;
}

/** For inside a `pre`. */
export function LineNumberedCode({ content, language, onFirstLineClick }: LineNumberedCodeProps) {
  const digits = String(content.split("\n").length).length;
  return (
    <span className={styles.numberedCode} style={{ "--gutter": `${digits}ch` } as CSSProperties}>
      <CodeLines code={content} language={language} onFirstLineClick={onFirstLineClick} />
    </span>
  );
}
