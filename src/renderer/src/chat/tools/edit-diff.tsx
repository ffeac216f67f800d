/*
 * Draws each edit block in a scrolling panel of its own, the old text as removed lines above the
 * new text as added ones. The two texts aren't compared, so a line that both contain appears
 * twice.
 */
import { cx } from "@renderer/kit/class-names";
import { CodeLines } from "@renderer/markdown/code/code-lines";
import { CodeScroll } from "@renderer/markdown/code/code-scroll";
import type { EditBlock } from "@renderer/transcript/tool-arguments";
import { isTextName } from "@renderer/util/clipboard";
import styles from "./slip.module.css";

export function EditDiff({ blocks, language }: { blocks: EditBlock[]; language: string }) {
  // The grid's single column is at least as wide as its longest line, so both tints span the full
  // width when scrolled sideways.
  return blocks.map(({ oldText, newText }, index) => (
    <CodeScroll
      key={index}
      isText={isTextName(language)}
      className={cx("grid grid-cols-[minmax(max-content,1fr)] py-1", styles.slipBody)}
    >
      <DiffLines text={oldText} language={language} side="remove" />
      <DiffLines text={newText} language={language} side="add" />
    </CodeScroll>
  ));
}

const SIDES = {
  remove: { sign: "- ", colours: "bg-(--tint-bad) [&_[data-gutter]]:text-bad" },
  add: { sign: "+ ", colours: "bg-(--tint-good) [&_[data-gutter]]:text-good" },
};

function DiffLines({ text, language, side }: { text: string; language: string; side: keyof typeof SIDES }) {
  // A pure insertion has no old text and a pure deletion no new text, so only the other side is
  // drawn.
  if (!text) return null;
  const { sign, colours } = SIDES[side];
  return (
    <span className={cx("px-3", colours)}>
      <CodeLines code={text} language={language} sign={sign} />
    </span>
  );
}
