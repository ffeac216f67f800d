import type { Extension } from "@codemirror/state";
import {
  getCodeEditorLanguageName,
  getExtension,
  type LanguageName,
  PLAIN_TEXT,
} from "../code-editor-language";

const script = (typescript: boolean) => async (extension: string) =>
  (await import("@codemirror/lang-javascript")).javascript({ typescript, jsx: extension.endsWith("sx") });

const MODES: Record<LanguageName, (extension: string) => Promise<Extension>> = {
  typescript: script(true),
  javascript: script(false),
  json: async () => (await import("@codemirror/lang-json")).json(),
  markdown: async () => {
    const { markdown, markdownLanguage } = await import("@codemirror/lang-markdown");
    return markdown({ base: markdownLanguage });
  },
  html: async () => (await import("@codemirror/lang-html")).html(),
  css: async () => (await import("@codemirror/lang-css")).css(),
  python: async () => (await import("@codemirror/lang-python")).python(),
  rust: async () => (await import("@codemirror/lang-rust")).rust(),
  go: async () => (await import("@codemirror/lang-go")).go(),
  java: async () => (await import("@codemirror/lang-java")).java(),
  php: async () => (await import("@codemirror/lang-php")).php(),
  xml: async () => (await import("@codemirror/lang-xml")).xml(),
  sql: async () => (await import("@codemirror/lang-sql")).sql(),
  yaml: async () => (await import("@codemirror/lang-yaml")).yaml(),
  cpp: async () => (await import("@codemirror/lang-cpp")).cpp(),
};

const fetched = new Map<string, Extension>();

/** Each mode is fetched when first needed. A file whose mode can't be fetched is edited as plain text. */
export async function getCodeEditorLanguageExtensions(filePath: string): Promise<Extension> {
  const name = getCodeEditorLanguageName(filePath);
  const extension = getExtension(filePath);
  if (!fetched.has(extension))
    fetched.set(extension, name === PLAIN_TEXT ? [] : await MODES[name](extension).catch(() => []));
  return fetched.get(extension) ?? [];
}

/** With it, an editor has its colours in its first frame. */
export const languageAtHand = (filePath: string) => fetched.get(getExtension(filePath));
