import { commonPlaces } from "@shared/util/common-places";
import { withNewer } from "./with-newer";

/** A form on the web ends its lines as Windows does; a field here doesn't. */
const linesOf = (text: string) => (text ? text.split(/\r?\n/) : []);

/** Lines of a text, known by the line they were when it was opened. A new one is known by its words in that place. */
function lineRows(opened: string[], lines: string[]) {
  const known = new Map(commonPlaces(opened, lines).map(([was, now]) => [now, was]));
  let [above, start] = [-1, 0];
  return lines.map((text, place) => {
    const was = known.get(place);
    if (was !== undefined) {
      [above, start] = [was, place + 1];
      return { id: `${was}`, text };
    }
    const repeated = lines.slice(start, place).filter((line) => line === text).length;
    return { id: `${above} ${repeated} ${text}`, text };
  });
}

/** The text of a form after somebody else's change: `withNewer` for several lines, each of which is a row. */
export function withNewerLines(opened: string, edited: string, newer: string): string {
  const rowsOf = (text: string) => lineRows(linesOf(opened), linesOf(text));
  return withNewer(rowsOf(opened), rowsOf(edited), rowsOf(newer))
    .map(({ text }) => text)
    .join("\n");
}
