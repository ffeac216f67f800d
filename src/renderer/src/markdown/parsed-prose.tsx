import { MARKDOWN_PLUGINS } from "@shared/markdown/markdown-plugins";
import { isPlainParagraph } from "@shared/markdown/split-markdown";
import { createContext, memo, type ReactElement, use, useState } from "react";
import Markdown, { defaultUrlTransform } from "react-markdown";
import { linkedFile } from "./chat-file-link";
import { MARKDOWN_ELEMENTS } from "./markdown-elements";

const REMEMBERED_PIECES = 600;
const REMEMBERED_SLOW_TEXTS = 100;
/** Hardly any piece takes longer. */
const usualParseMs = (text: string) => 100 + text.length / 100;
/** By how much the pieces of a text may be late in all. The rest of it then stays as it was written. */
const MAX_DELAY_MS = 1000;

/** Spares parsing again when a streamed answer is committed, or a session is opened once more. */
const parsedPieces = new Map<string, ReactElement>();
const slowTexts = new Set<string>();

function remember<Key, Entry>(entries: Map<Key, Entry> | Set<Key>, most: number): void {
  const [oldest] = entries.keys();
  if (entries.size > most && oldest !== undefined) entries.delete(oldest);
}

/** How late the pieces of one text have been so far. */
export interface Delay {
  /** Empty while it is being written: other texts begin with the same words. */
  text: string;
  ms: number;
}

export const delayOf = (text: string): Delay => ({ text, ms: slowTexts.has(text) ? MAX_DELAY_MS : 0 });

export const DelayContext = createContext<Delay>({ text: "", ms: 0 });

export const PlainText = ({ text }: { text: string }) => (
  <pre className="code soft whitespace-pre-wrap text-ui">{text}</pre>
);

/** In `a.ts:12`, the file's name is taken for a scheme. */
const urlTransform = (url: string) => defaultUrlTransform(url) || (linkedFile(url) && url);

function parse(text: string, delay: Delay): ReactElement {
  if (isPlainParagraph(text)) return <p>{text.trimEnd()}</p>;
  const start = performance.now();
  const parsed = Markdown({
    children: text,
    remarkPlugins: MARKDOWN_PLUGINS,
    components: MARKDOWN_ELEMENTS,
    urlTransform,
  });
  delay.ms += Math.max(0, performance.now() - start - usualParseMs(text));
  if (delay.text && delay.ms >= MAX_DELAY_MS) {
    slowTexts.add(delay.text);
    remember(slowTexts, REMEMBERED_SLOW_TEXTS);
  }
  return parsed;
}

function parseOnce(text: string, delay: Delay): ReactElement {
  const parsed = parsedPieces.get(text) ?? parse(text, delay);
  parsedPieces.delete(text);
  parsedPieces.set(text, parsed);
  remember(parsedPieces, REMEMBERED_PIECES);
  return parsed;
}

/** A piece of Markdown without fenced code. No list of costly texts would be whole, so the time that one takes counts. */
export const Prose = memo(function Prose({ text, growing }: { text: string; growing: boolean }) {
  const delay = use(DelayContext);
  // Parsed again and again, it would add up to any delay: only the last time counts, and only until it is complete.
  const [growth] = useState(() => delayOf(""));
  if (growing && growth.ms < MAX_DELAY_MS) {
    growth.ms = 0;
    return parse(text, growth);
  }
  if (growing || (delay.ms >= MAX_DELAY_MS && !parsedPieces.has(text))) return <PlainText text={text} />;
  return parseOnce(text, delay);
});
