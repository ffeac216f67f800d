/**
 * Picks an editor language from the end of a file's name, and falls back to plain text for an
 * extension that no list holds.
 */
export const PLAIN_TEXT = "plain text";

const LANGUAGE_EXTENSIONS = {
  typescript: [".ts", ".tsx"],
  javascript: [".js", ".jsx", ".mjs", ".cjs"],
  json: [".json"],
  markdown: [".md", ".mdx"],
  html: [".html", ".htm"],
  css: [".css", ".scss", ".less"],
  python: [".py"],
  rust: [".rs"],
  go: [".go"],
  java: [".java"],
  php: [".php"],
  xml: [".xml", ".svg"],
  sql: [".sql"],
  yaml: [".yaml", ".yml"],
  cpp: [".c", ".cc", ".cpp", ".cxx", ".h", ".hpp", ".cs"],
};

export type LanguageName = keyof typeof LANGUAGE_EXTENSIONS;

/** In lower case, with its dot. */
export function getExtension(filePath: string): string {
  const [path = ""] = filePath.toLowerCase().split(/[?#]/, 1);
  // The folders go first, so that the dot in "v1.2/readme" isn't taken for the start of an
  // extension.
  const name = path.slice(path.lastIndexOf("/") + 1);
  // Only the last dot counts: "a.test.ts" gives ".ts", and ".env" gives ".env". "Makefile" gives
  // "", which no list holds.
  return name.includes(".") ? name.slice(name.lastIndexOf(".")) : "";
}

export function getCodeEditorLanguageName(filePath: string): LanguageName | typeof PLAIN_TEXT {
  const extension = getExtension(filePath);
  const names = Object.keys(LANGUAGE_EXTENSIONS) as LanguageName[];
  return names.find((name) => LANGUAGE_EXTENSIONS[name].includes(extension)) ?? PLAIN_TEXT;
}
