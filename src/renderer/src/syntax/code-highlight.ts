import type { Language } from "@codemirror/language";
import type { Tree } from "@lezer/common";
import { highlightCode } from "@lezer/highlight";
import { themedHighlightStyle } from "@renderer/themes/highlight-style";
import { nextFrame, nextTask, workForASlice } from "@renderer/util/time-slices";
import { LANGUAGE_FACTORIES } from "./fence-languages";

/** The unit in which long code is coloured, drawn, and skipped by the browser while out of sight. */
export const LINES_PER_SHEET = 25;

const loading = new Map<string, Promise<Language | null>>();
const languageCache = new Map<string, Language>();

const keyOf = (name: string) => name.trim().toLowerCase();

export function hasGrammar(name: string): boolean {
  return LANGUAGE_FACTORIES.has(keyOf(name));
}

/** Null for a name without a grammar, and when the grammar can't be fetched. */
export async function getLanguage(name: string): Promise<Language | null> {
  const key = keyOf(name);
  const load = LANGUAGE_FACTORIES.get(key);
  if (!load) return null;
  if (!loading.has(key))
    loading.set(
      key,
      load().catch(() => null),
    );
  const language = await loading.get(key);
  if (language) languageCache.set(key, language);
  return language ?? null;
}

/** Enough for text between tags; quotes stay. */
function escapeHtml(text: string): string {
  return text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll(">", "&gt;");
}

/** Line breaks stand outside every span, so the result splits into lines that stand alone. */
function toHtml(code: string, tree: Tree, from = 0, to = code.length): string {
  const parts: string[] = [];
  const putText = (text: string, classes: string) =>
    parts.push(classes ? `<span class="${classes}">${escapeHtml(text)}</span>` : escapeHtml(text));
  highlightCode(code, tree, themedHighlightStyle, putText, () => parts.push("\n"), from, to);
  return parts.join("");
}

/** At once, so for short code. Null until `getLanguage` has fetched the grammar. */
export function highlightCodeToHtml(code: string, name: string): string | null {
  const language = languageCache.get(keyOf(name));
  return language ? toHtml(code, language.parser.parse(code)) : null;
}

/** The markup, a sheet at a time, letting the page paint and listen in between. */
export async function* highlightInSteps(code: string, name: string): AsyncGenerator<string> {
  const language = await getLanguage(name);
  if (!language) return;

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
