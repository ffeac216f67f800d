import { cx } from "@renderer/kit/class-names";
import codeStyles from "@renderer/markdown/code/code.module.css";
import { CodeLines } from "@renderer/markdown/code/code-lines";
import { CodeScroll } from "@renderer/markdown/code/code-scroll";
import type { EditBlock } from "@renderer/transcript/tool-arguments";
import styles from "./slip.module.css";

export function EditDiff({ blocks, language }: { blocks: EditBlock[]; language: string }) {
  return blocks.map(({ oldText, newText }, index) => (
    <CodeScroll key={index} className={cx(styles.slipBody, codeStyles.editDiff)}>
      <DiffLines text={oldText} language={language} side="remove" />
      <DiffLines text={newText} language={language} side="add" />
    </CodeScroll>
  ));
}

function DiffLines({ text, language, side }: { text: string; language: string; side: "add" | "remove" }) {
  if (!text) return null;
  return (
    <span className={side === "add" ? codeStyles.diffAdd : codeStyles.diffRemove}>
      <CodeLines code={text} language={language} sign={side === "add" ? "+ " : "- "} />
    </span>
  );
}
