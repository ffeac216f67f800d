// The editor knows one line end and no byte order mark. A file gets its own back when it is saved.
const BYTE_ORDER_MARK = "\uFEFF";
const LINE_END = /\r\n?|\n/g;

export function toEditorText(content: string): string {
  return content.slice(content.startsWith(BYTE_ORDER_MARK) ? 1 : 0).replace(/\r\n?/g, "\n");
}

function commonest(ends: string[]): string {
  const count = (end: string) => ends.filter((other) => other === end).length;
  return ["\n", "\r\n", "\r"].reduce((best, end) => (count(end) > count(best) ? end : best));
}

/** In a file of mixed line ends, every line that is still there keeps its own. */
function keptEnds(lines: string[], oldLines: string[], oldEnds: string[]): (string | undefined)[] {
  const shorter = Math.min(lines.length, oldLines.length);
  let head = 0;
  while (head < shorter && lines[head] === oldLines[head]) head++;
  let tail = 0;
  while (tail < shorter - head && lines.at(-1 - tail) === oldLines.at(-1 - tail)) tail++;

  // Between the first change and the last, lines are known by their text. Filled backwards, to be popped.
  const endsByLine = new Map<string | undefined, (string | undefined)[]>();
  for (let index = oldLines.length - tail - 1; index >= head; index--) {
    const ends = endsByLine.get(oldLines[index]) ?? [];
    ends.push(oldEnds[index]);
    endsByLine.set(oldLines[index], ends);
  }
  return lines.map((line, index) => {
    if (index < head) return oldEnds[index];
    if (index >= lines.length - tail) return oldEnds[index + oldLines.length - lines.length];
    return endsByLine.get(line)?.pop();
  });
}

/** `text` with the byte order mark and the line ends of `oldContent`; new lines get the commonest end. */
export function toFileContent(text: string, oldContent: string): string {
  const mark = oldContent.startsWith(BYTE_ORDER_MARK) ? BYTE_ORDER_MARK : "";
  const oldEnds = oldContent.match(LINE_END) ?? [];
  const usualEnd = commonest(oldEnds);
  if (oldEnds.every((end) => end === usualEnd)) return mark + text.replaceAll("\n", usualEnd);

  const ends = keptEnds(text.split("\n"), toEditorText(oldContent).split("\n"), oldEnds);
  let line = 0;
  return mark + text.replaceAll("\n", () => ends[line++] ?? usualEnd);
}
