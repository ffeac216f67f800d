import { CodeLines } from "../code/code-lines";
import type { EditBlock } from "./tool-arguments";

export function EditDiff({ blocks, language }: { blocks: EditBlock[]; language: string }) {
  return blocks.map(({ oldText, newText }, index) => (
    <pre key={index} className="slip-body code-scroll edit-diff">
      <DiffLines text={oldText} language={language} side="remove" />
      <DiffLines text={newText} language={language} side="add" />
    </pre>
  ));
}

function DiffLines({ text, language, side }: { text: string; language: string; side: "add" | "remove" }) {
  if (!text) return null;
  return (
    <span className={`diff-${side}`}>
      <CodeLines code={text} language={language} sign={side === "add" ? "+ " : "- "} />
    </span>
  );
}
