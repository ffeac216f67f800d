import type { Language } from "@codemirror/language";
import type { Tree } from "@lezer/common";
import { nextFrame, nextTask, workForASlice } from "@renderer/util/time-slices";
import { LANGUAGE_FACTORIES } from "./fence-languages";
import type { toHtml } from "./tree-html";

/** The unit in which long code is coloured, drawn, and skipped by the browser while out of sight. */
export const LINES_PER_SHEET = 25;

interface Highlighter {
  language: Language;
  toHtml: typeof toHtml;
}

const highlighters = new Map<string, Highlighter>();

const keyOf = (name: string) => name.trim().toLowerCase();

export function hasGrammar(name: string): boolean {
  return LANGUAGE_FACTORIES.has(keyOf(name));
}

/** Null for a name without a grammar, and when the grammar can't be fetched. */
export async function getLanguage(name: string): Promise<Language | null> {
  const key = keyOf(name);
  const load = LANGUAGE_FACTORIES.get(key);
  if (!load) return null;
  try {
    if (!highlighters.has(key)) {
      // What turns a grammar's tree into markup is as little needed before the first code as the grammar.
      const [language, { toHtml }] = await Promise.all([load(), import("./tree-html")]);
      highlighters.set(key, { language, toHtml });
    }
  } catch {
    return null;
  }
  return highlighters.get(key)?.language ?? null;
}

/** At once, so for short code. Null until `getLanguage` has fetched the grammar. */
export function highlightCodeToHtml(code: string, name: string): string | null {
  const highlighter = highlighters.get(keyOf(name));
  return highlighter?.toHtml(code, highlighter.language.parser.parse(code)) ?? null;
}

/** The markup, a sheet at a time, letting the page paint and listen in between. */
export async function* highlightInSteps(code: string, name: string): AsyncGenerator<string> {
  await getLanguage(name);
  const highlighter = highlighters.get(keyOf(name));
  if (!highlighter) return;
  const { language, toHtml } = highlighter;

  const parse = language.parser.startParse(code);
  let tree: Tree | null = null;
  while (!tree) {
    await nextTask();
    tree = workForASlice(() => parse.advance());
  }

  const lines = code.split("\n");
  for (let first = 0, from = 0; first < lines.length; first += LINES_PER_SHEET) {
    const to = from + lines.slice(first, first + LINES_PER_SHEET).join("\n").length;
    await nextFrame();
    yield toHtml(code, tree, from, to);
    from = to + 1;
  }
}
