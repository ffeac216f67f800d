/*
 * Draws the table rows for a page's document. Both documents are flattened by shownBlocks and
 * paired by changedBlocks, then each pair becomes one row with a cell for either side. Nothing is
 * drawn, not even the name, when there are no pairs.
 */
import { showHidden } from "@renderer/kit/show-hidden";
import type { PageDocument } from "@shared/content/page-document";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { changedBlocks } from "./changed-blocks";
import { type ShownBlock, type StyledText, shownBlocks } from "./page-blocks";

/**
 * Styled wraps in this order from the inside out: bold and italic text becomes an em around a
 * strong.
 */
const TAGS = [
  ["bold", "strong"],
  ["italic", "em"],
  ["underline", "u"],
  ["strike", "s"],
  ["code", "code"],
] as const;

export interface BlockDocuments {
  before: PageDocument | null;
  after: PageDocument | null;
}

/** What a change does to the blocks of a page, each beside what it was. */
export function BlockRows({ name, before, after }: BlockDocuments & { name: string }) {
  const { t } = useTranslation();
  const pairs = changedBlocks(shownBlocks(before, t), shownBlocks(after, t));
  return pairs.map((pair, row) => (
    <tr key={row} className={pair.isChanged ? undefined : "same"}>
      {row === 0 && (
        <th scope="row" rowSpan={pairs.length}>
          {name}
        </th>
      )}
      <BlockCell block={pair.before} />
      <BlockCell block={pair.after} />
    </tr>
  ));
}

function BlockCell({ block }: { block: ShownBlock | undefined }) {
  // A block that was added has no before, one that was removed has no after, and a moved one fills
  // two rows with a gap in each.
  if (!block) return <td>—</td>;
  const { texts, looks, depth } = block;
  return (
    <td>
      <div style={{ paddingInlineStart: `${depth}rem` }}>
        {texts.map((text, index) => (
          <Styled key={index} {...text} />
        ))}
        {looks.length > 0 && <span className="small block">{looks.join(" · ")}</span>}
      </div>
    </td>
  );
}

const Styled = ({ text, styles }: StyledText) =>
  TAGS.reduce<ReactNode>(
    (inner, [style, Tag]) => (styles.includes(style) ? <Tag>{inner}</Tag> : inner),
    showHidden(text),
  );
