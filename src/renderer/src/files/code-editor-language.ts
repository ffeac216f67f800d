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

/** In lower case, with its dot. */
function getExtension(filePath: string): string {
  const [path = ""] = filePath.toLowerCase().split(/[?#]/, 1);
  const name = path.slice(path.lastIndexOf("/") + 1);
  return name.includes(".") ? name.slice(name.lastIndexOf(".")) : "";
}

export function getCodeEditorLanguageName(filePath: string): string {
  const extension = getExtension(filePath);
  return (
    Object.entries(LANGUAGE_EXTENSIONS).find(([, extensions]) => extensions.includes(extension))?.[0] ??
    PLAIN_TEXT
  );
}
