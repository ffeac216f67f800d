import { LinkButton } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import type { InlineItem, PageBlock, PageDocument } from "@shared/content/page-document";
import { blockInline } from "@shared/content/reference-blocks";
import { useTranslation } from "react-i18next";
import { openReference } from "./follow-reference";

const COMPACT_BODY_LENGTH = 200;
const COMPACT_BLOCKS = 2;

interface ReferenceExcerptProps {
  document?: PageDocument;
  body?: string;
  /** Shows no more than the beginning. */
  compact?: boolean;
}

/** Saved content to read. References inside it are opened, never unfolded. */
export function ReferenceExcerpt({ document = [], body, compact }: ReferenceExcerptProps) {
  return (
    <div className="grid gap-1 wrap-anywhere [font-variant-emoji:text]">
      {body && <p className="whitespace-pre-wrap">{compact ? body.slice(0, COMPACT_BODY_LENGTH) : body}</p>}
      <Blocks blocks={document} compact={compact} />
    </div>
  );
}

function Blocks({ blocks, compact }: { blocks: PageBlock[]; compact: boolean | undefined }) {
  return blocks.slice(0, compact ? COMPACT_BLOCKS : undefined).map((block) => (
    <div key={block.id}>
      <p className={cx("whitespace-pre-wrap", block.type === "heading" && "strong")}>
        {markOf(block)}
        {itemsOf(block).map((item, index) => (
          <Inline key={index} item={item} />
        ))}
      </p>
      {block.children.length > 0 && (
        <div className="grid gap-1 pt-1 pl-4">
          <Blocks blocks={block.children} compact={compact} />
        </div>
      )}
    </div>
  ));
}

/** Those of a table with a line for each row. */
function itemsOf(block: PageBlock): InlineItem[] {
  if (block.type !== "table") return blockInline(block);
  const mark = (text: string): InlineItem => ({ type: "text", text, styles: {} });
  return block.content.rows.flatMap(({ cells }) => [
    ...cells.flatMap((cell, column) => [
      ...(column > 0 ? [mark(" · ")] : []),
      ...(Array.isArray(cell) ? cell : cell.content),
    ]),
    mark("\n"),
  ]);
}

function markOf(block: PageBlock): string {
  if (block.type === "bulletListItem") return "• ";
  if (block.type === "checkListItem") return block.props.checked ? "☑ " : "☐ ";
  return "";
}

function Inline({ item }: { item: InlineItem }) {
  const { t } = useTranslation();
  if (item.type === "text") return item.text;
  if (item.type === "link") return item.content.map(({ text }) => text).join("");
  const { props } = item;
  return (
    <LinkButton
      onClick={(event) => {
        event.stopPropagation();
        openReference(props);
      }}
    >
      {props.label || t("contentReferences.reference")}
    </LinkButton>
  );
}
