/** What stands within a line, unless its look puts it on one of its own. */
const WORDS = "a, b, button, em, i, label, nav, small, span, strong, summary, time";
/** The next part of an amount or a sentence, such as "45" behind "€", or ")". */
const GOES_ON = /^[\p{Sc}(] |^. [.,:;!?)%]|^. \p{Sc}$/u;

function placeOnLine(words: Element): void {
  const line = document.createElement("div");
  words.replaceWith(line);
  line.append(words);
}

const isColumn = ({ style }: HTMLElement) => style.flexDirection.startsWith("column");
const isRow = (part: HTMLElement | null) =>
  part !== null && /flex|grid/.test(part.style.display) && !isColumn(part);

function keepApart(part: HTMLElement): void {
  if (isColumn(part))
    Array.from(part.children)
      .filter((line) => line.matches(WORDS))
      .forEach(placeOnLine);
  if (isRow(part)) {
    let last = "";
    for (const child of Array.from(part.childNodes)) {
      const words = child.textContent ?? "";
      if (last && words && !GOES_ON.test(`${last.at(-1)} ${words}`)) part.insertBefore(new Text(" "), child);
      last = words || last;
    }
  }
  if (/^(block|flex|grid)$/.test(part.style.display) && part.matches(WORDS) && !isRow(part.parentElement))
    placeOnLine(part);
}

/** Makes lines and blanks of what only its look puts on a line of its own, or at a distance from the words beside it. */
export function partByLook(body: HTMLElement): void {
  body.querySelectorAll<HTMLElement>("[style*=display]:not(code *)").forEach(keepApart);
}
