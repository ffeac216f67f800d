import { useContextMenu } from "@renderer/kit/context-menu";
import { ErrorBoundary } from "@renderer/kit/error-boundary";
import { memo, type ReactElement } from "react";
import Markdown from "react-markdown";
import remarkGfm from "remark-gfm";
import { Gradual } from "./gradual";
import { CodeBlock, MARKDOWN_ELEMENTS, ShowMenuContext } from "./markdown-elements";
import styles from "./prose.module.css";
import { isPlainParagraph, type MarkdownPiece, splitMarkdown } from "./split-markdown";
import { usePieceHeight } from "./use-piece-height";

const DRAWN_AT_ONCE_CHARS = 8000;
const REMEMBERED_PIECES = 600;

/** Spares parsing again when a streamed answer is committed, or a session is opened once more. */
const parsedPieces = new Map<string, ReactElement>();

function parse(text: string): ReactElement {
  if (isPlainParagraph(text)) return <p>{text.trimEnd()}</p>;
  return Markdown({ children: text, remarkPlugins: [remarkGfm], components: MARKDOWN_ELEMENTS });
}

function parseOnce(text: string): ReactElement {
  const parsed = parsedPieces.get(text) ?? parse(text);
  parsedPieces.delete(text);
  parsedPieces.set(text, parsed);
  const [oldest = ""] = parsedPieces.keys();
  if (parsedPieces.size > REMEMBERED_PIECES) parsedPieces.delete(oldest);
  return parsed;
}

const PlainText = ({ text }: { text: string }) => (
  <pre className="code soft whitespace-pre-wrap text-ui">{text}</pre>
);

const Prose = memo(({ text, growing }: { text: string; growing: boolean }) =>
  growing ? parse(text) : parseOnce(text),
);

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
  const { ref, height } = usePieceHeight(piece, piece.gradual);
  return (
    <Gradual ref={ref} heldHeight={height} className={styles.prosePiece}>
      {contentOf(piece)}
    </Gradual>
  );
});

function Pieces({ content, live = false }: MarkdownRendererProps) {
  const isLong = content.length > DRAWN_AT_ONCE_CHARS;
  return splitMarkdown(content, live).map((piece, index, { length }) => {
    const isLast = index === length - 1;
    return <Piece key={index} {...piece} gradual={isLong && !isLast} growing={live && isLast} />;
  });
}

/** The page's one Markdown view. Markup inside the text stays text. */
export const MarkdownRenderer = memo(function MarkdownRenderer({ content, live }: MarkdownRendererProps) {
  const { show, ContextMenuComponent } = useContextMenu();
  return (
    <div className={styles.prose} data-prose>
      <ErrorBoundary fallback={<PlainText text={content} />}>
        <ShowMenuContext value={show}>
          <Pieces content={content} live={live} />
        </ShowMenuContext>
      </ErrorBoundary>
      {ContextMenuComponent}
    </div>
  );
});
