/** A line, a sentence or a clause. */
export interface Part {
  text: string;
  /** What stands before it. */
  sign: string;
  /** Its full stop. */
  stop: string;
}

export const LINES = /(?<=\S)(?=\s*\n)/;
/** Such as ", by the window" and "\n- Has a dog." */
const PART = /^([\s,;，；、]*)(.*?)([.!?。！？]?)$/s;

/** The first one has the sign that stands before others, since it may get behind one. */
export function partsOf(text: string, start: RegExp, usualSign = ""): Part[] {
  if (!text) return [];
  return text.split(start).map((whole, place) => {
    const [, sign = "", part = "", stop = ""] = PART.exec(whole) ?? [];
    return place > 0 ? { text: part, sign, stop } : { text: sign + part, sign: usualSign, stop };
  });
}

/** With `end` for the full stop of the last one. */
export function joinedParts(parts: Part[], end = parts.at(-1)?.stop ?? ""): string {
  const texts = parts.map(({ text, sign, stop }, place) => {
    const next = parts[place + 1];
    // What was the last sentence may have no full stop.
    const isOpen =
      next && !stop && !/[\n,;，；、]/.test(next.sign) && /(?:[\p{L}\p{N}]|[^.!?]\))$/u.test(text);
    const missing = /\p{Script=Han}$/u.test(text) ? "。" : ".";
    return (place > 0 ? sign : "") + text + (isOpen ? missing : next ? stop : end);
  });
  return texts.join("");
}

/** What isn't among the others, whatever stands before and behind it. */
export const without = (parts: Part[], others: Part[]) =>
  parts.filter(({ text }) => !others.some((other) => other.text === text));

/** Where the parts have all the others in a row. */
export const placeOf = (parts: Part[], others: Part[]) =>
  parts.findIndex((_, place) => others.every(({ text }, n) => parts[place + n]?.text === text));
