// A changed file is always named by its raw path from the repository root. Git quotes unusual
// names in diff headers, C style; these functions lead from one form to the other.

const LETTER_ESCAPES = new Map([
  [7, "a"],
  [8, "b"],
  [9, "t"],
  [10, "n"],
  [11, "v"],
  [12, "f"],
  [13, "r"],
  [34, '"'],
  [92, "\\"],
]);
const ESCAPED_BYTES = new Map([...LETTER_ESCAPES].map(([byte, letter]) => [letter, byte]));
const FIRST_PRINTABLE = 32;
const DELETE = 127;

const QUOTED_PATH = /^"((?:[^"\\]|\\[abtnvfr"\\]|\\[0-3][0-7]{2})*)"/;
const QUOTED_PIECE = /\\([0-7]{3}|.)|[^\\]+/g;

const encoder = new TextEncoder();

interface QuotedGitPath {
  path: string;
  /** The index just past the closing quote. */
  end: number;
}

function quoteByte(byte: number): string {
  const letter = LETTER_ESCAPES.get(byte);
  if (letter) return `\\${letter}`;
  if (byte < FIRST_PRINTABLE || byte >= DELETE) return `\\${byte.toString(8).padStart(3, "0")}`;
  return String.fromCharCode(byte);
}

export function quoteGitPath(path: string): string {
  const escaped = Array.from(encoder.encode(path), quoteByte).join("");
  return escaped === path ? path : `"${escaped}"`;
}

/** Null unless one whole quoted path stands at `start` and its bytes are UTF-8. */
export function readQuotedGitPath(text: string, start: number): QuotedGitPath | null {
  const [quoted, inner] = QUOTED_PATH.exec(text.slice(start)) ?? [];
  if (quoted === undefined || inner === undefined) return null;
  const bytes = [...inner.matchAll(QUOTED_PIECE)].flatMap(([piece, escaped]) =>
    escaped ? [ESCAPED_BYTES.get(escaped) ?? Number.parseInt(escaped, 8)] : [...encoder.encode(piece)],
  );
  try {
    const path = new TextDecoder("utf-8", { fatal: true, ignoreBOM: true }).decode(Uint8Array.from(bytes));
    return { path, end: start + quoted.length };
  } catch {
    return null;
  }
}

/** A field that is one path from end to end, quoted or not. */
export function decodeGitPathField(field: string): string | null {
  if (!field.startsWith('"')) return field || null;
  const quoted = readQuotedGitPath(field, 0);
  return quoted?.end === field.length ? quoted.path : null;
}

/** `prefix` is the workspace folder's place in its repository: empty, or ending in "/". */
export function workspaceRelativeGitPath(path: string, prefix: string): string {
  if (path.startsWith(prefix)) return path.slice(prefix.length);
  return "../".repeat(prefix.split("/").filter(Boolean).length) + path;
}
