/*
 * Splits a Markdown text into pieces and draws each by its kind: code, plain text or parsed prose.
 * Pieces are memoized, so a growing text redraws those whose props changed. In a long text all but
 * the last wait their turn in Gradual, at a height that is known or estimated.
 */
import { useContextMenu } from "@renderer/kit/context-menu";
import { ErrorBoundary } from "@renderer/kit/error-boundary";
import { type MarkdownPiece, splitMarkdown } from "@shared/markdown/split-markdown";
import { memo, useMemo } from "react";
import { Gradual } from "./gradual";
import { CodeBlock, ShowMenuContext } from "./markdown-elements";
import { DelayContext, delayOf, PlainText, Prose } from "./parsed-prose";
import styles from "./prose.module.css";
import { usePieceHeight } from "./use-piece-height";

const DRAWN_AT_ONCE_CHARS = 8000;

interface MarkdownRendererProps {
  content: string;
  /** The text is still being written. */
  live?: boolean;
}

type PieceProps = MarkdownPiece & { gradual: boolean; growing: boolean };

function contentOf(piece: PieceProps) {
  if (piece.kind === "code") return <CodeBlock text={piece.text} language={piece.language} />;
  if (piece.kind === "plain") return <PlainText text={piece.text} />;
  return <Prose text={piece.text} growing={piece.growing} />;
}

const Piece = memo(function Piece(piece: PieceProps) {
  // Without gradual the height is undefined, and Gradual then draws the content at once.
  const { ref, height } = usePieceHeight(piece, piece.gradual);
  return (
    <Gradual ref={ref} heldHeight={height} className={styles.prosePiece}>
      {contentOf(piece)}
    </Gradual>
  );
});

function Pieces({ content, live = false }: MarkdownRendererProps) {
  const isLong = content.length > DRAWN_AT_ONCE_CHARS;
  // The index serves as key because text grows at its end, so earlier pieces keep their state. A
  // last piece that gets a successor in a long text turns gradual, but stays drawn.
  return splitMarkdown(content, live).map((piece, index, { length }) => {
    const isLast = index === length - 1;
    return <Piece key={index} {...piece} gradual={isLong && !isLast} growing={live && isLast} />;
  });
}

/** The page's one Markdown view. Markup inside the text stays text. */
export const MarkdownRenderer = memo(function MarkdownRenderer({ content, live }: MarkdownRendererProps) {
  const { show, ContextMenuComponent } = useContextMenu();
  // Parsing adds its lateness to this one object, shared by the pieces through the context. The
  // empty text keeps the same object while the answer streams; the finished text gets its own.
  const ownText = live ? "" : content;
  const delay = useMemo(() => delayOf(ownText), [ownText]);
  return (
    <div className={styles.prose} data-prose>
      <ErrorBoundary fallback={<PlainText text={content} />}>
        <ShowMenuContext value={show}>
          <DelayContext value={delay}>
            <Pieces content={content} live={live} />
          </DelayContext>
        </ShowMenuContext>
      </ErrorBoundary>
      {ContextMenuComponent}
    </div>
  );
});
