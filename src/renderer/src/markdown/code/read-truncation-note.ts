const FOOTER = /^\[\d+ more lines? in file\b.*\]$/;

/** A file read may end with a line on how much was left out, which is not code. */
export function splitReadTruncationNote(content: string): { code: string; note: string | null } {
  const lines = content.trimEnd().split("\n");
  const note = lines.pop()?.trim() ?? "";
  if (!FOOTER.test(note)) return { code: content, note: null };
  return { code: lines.join("\n").trimEnd(), note };
}
