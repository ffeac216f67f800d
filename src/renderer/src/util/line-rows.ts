import { HALF, matches } from "@shared/matching/matches";
import { partOf, sharesWith } from "@shared/matching/parts";

/** A form on the web ends its lines as Windows does; a field here doesn't. */
const linesOf = (text: string) => (text ? text.split(/\r?\n/) : []);

/** Who adds a step gives another number to those below it. */
const withoutNumber = (line: string) => line.replace(/^\s*\d+[.)]\s/, "");

/** What is written into an empty line is new: two may have done that. */
const lineParts = (lines: string[]) =>
  lines.map((line) => partOf(withoutNumber(line), line.trim() && "words"));

/** Lines of a text, known by the line they were when it was opened. A new one is known by its words in that place. */
export function lineRows(opened: string, text: string) {
  const lines = linesOf(text);
  const [before, now] = [lineParts(linesOf(opened)), lineParts(lines)];
  const known = matches(before, now);
  let [above, start] = [-1, 0];
  return now.map((part, place) => {
    const was = known.get(part);
    const line = lines[place] ?? "";
    if (was) {
      [above, start] = [before.indexOf(was), place + 1];
      return { id: `${above}`, line };
    }
    const repeated = lines.slice(start, place).filter((other) => other === line).length;
    return { id: `${above} ${repeated} ${line}`, line };
  });
}

/** Whether a line still says much of what the other one does. Else it has only taken its place. */
export const isVersionOf = (line: string, other: string) =>
  sharesWith([partOf(other)])(partOf(line)).some((share) => share >= HALF);
