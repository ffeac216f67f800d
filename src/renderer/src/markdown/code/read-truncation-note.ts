const FOOTER = /^\[\d+ more lines? in file\b.*\]$/;

/** A file read may end with a line on how much was left out, which is not code. */
export function splitReadTruncationNote(content: string): { code: string; note: string | null } {
  const lines = content.split("\n");
  const lastFilled = (among: string[]) => among.findLastIndex((line) => line.trim() !== "");
  const footerAt = lastFilled(lines);
  const note = lines[footerAt]?.trim() ?? "";
  if (!FOOTER.test(note)) return { code: content, note: null };
  return { code: lines.slice(0, lastFilled(lines.slice(0, footerAt)) + 1).join("\n"), note };
}
