/** Enough to tell how a file is written, also when it is a huge one. */
const LOOKED_AT = 100_000;

/** By how much the lines of a text stand inside those above them: mostly by a tab, or by two or more spaces. */
export function ownIndent(text: string): string {
  const uses = new Map<string, number>();
  let above = "";
  for (const [, indent = ""] of text.slice(0, LOOKED_AT).matchAll(/^([ \t]*)[^\s]/gm)) {
    const step = indent.startsWith(above) ? indent.slice(above.length) : "";
    // A single space only lines up a comment.
    if (/^(?:\t| {2,8})$/.test(step)) uses.set(step, (uses.get(step) ?? 0) + 1);
    above = indent;
  }
  const [[unit] = ["  "]] = [...uses].sort(([, one], [, other]) => other - one);
  return unit;
}
