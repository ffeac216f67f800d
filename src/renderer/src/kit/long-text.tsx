import { useMemo } from "react";

const LINES_PER_BLOCK = 200;

function blocksOf(text: string): string[][] {
  const lines = text.split("\n");
  return Array.from({ length: Math.ceil(lines.length / LINES_PER_BLOCK) }, (_, index) =>
    lines.slice(index * LINES_PER_BLOCK, (index + 1) * LINES_PER_BLOCK),
  );
}

/** For an element that keeps line breaks. Of a text as long as a book, only what is near the view is laid out. */
export function LongText({ children }: { children: string }) {
  const blocks = useMemo(() => blocksOf(children), [children]);
  if (blocks.length === 1) return children;
  return blocks.map((lines, index) => (
    <span
      key={index}
      className="block [content-visibility:auto]"
      style={{ containIntrinsicHeight: `auto ${lines.length}lh` }}
    >
      {`${lines.join("\n")}\n`}
    </span>
  ));
}
