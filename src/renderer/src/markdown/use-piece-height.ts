import type { MarkdownPiece } from "@shared/markdown/split-markdown";
import { useEffect, useRef } from "react";

const REMEMBERED_HEIGHTS = 2000;
const CHARS_PER_LINE = 85;

/** By text. A streamed answer that is committed, or a session opened again, thus takes the room it had. */
const heights = new Map<string, number>();

function estimate({ kind, text }: MarkdownPiece): string {
  const lines = text.split("\n");
  if (kind === "code") return `${lines.length * 1.25}rem`;
  return `${lines.reduce((sum, { length }) => sum + (Math.ceil(length / CHARS_PER_LINE) || 0.5), 0)}lh`;
}

/** The height to expect of a piece, and the ref by which its true height is learnt. */
export function usePieceHeight(piece: MarkdownPiece, needed: boolean) {
  const ref = useRef<HTMLDivElement>(null);
  const { text } = piece;

  useEffect(() => {
    if (!needed || !ref.current) return;
    const observer = new ResizeObserver(([entry]) => {
      if (heights.size > REMEMBERED_HEIGHTS) heights.clear();
      if (entry?.contentRect.height) heights.set(text, entry.contentRect.height);
    });
    observer.observe(ref.current);
    return () => observer.disconnect();
  }, [text, needed]);

  if (!needed) return { ref, height: undefined };
  return { ref, height: heights.has(text) ? `${heights.get(text)}px` : estimate(piece) };
}
