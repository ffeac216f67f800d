import { partOf } from "../matching-parts";
import { mergedPieces, type Piece } from "./merged-pieces";
import { mergedValue } from "./merged-value";

/** A sentence or a clause. */
interface Part extends Piece {
  /** What stands before it. */
  sign: string;
  /** Its full stop. */
  stop: string;
}

/** Each line begins one, but the point of "Dr." and "z. B." ends none. */
const SENTENCES =
  /(?<=\S)(?=\s*\n)|(?<=[.!?]["”’»)]?)(?<!(?<!\p{L})(?:Dr|Mrs?|Ms|Prof|St|Nr|\p{L})\.)(?=\s)|(?<=[。！？])/u;
const CLAUSES = /(?=[,;](?!\d)|[，；、])/;
/** With the sign before it and its full stop. */
const PART = /^([\s,;，；、]*)(.*?)([.。]?)$/s;

/** The first one has the sign that stands before the others. */
function partsOf(text: string, start: RegExp, usualSign = ""): Part[] {
  if (!text) return [];
  return text.split(start).map((whole, place) => {
    const [, sign = "", part = "", stop = ""] = PART.exec(whole) ?? [];
    // What goes on in a line belongs to it.
    const depth = place === 0 || sign.includes("\n") ? 0 : 1;
    return {
      text: part,
      key: part,
      sign: place > 0 ? sign : usualSign,
      stop,
      depth,
      kind: "text",
      isThing: true,
    };
  });
}

function joinedParts(parts: Part[], end = parts.at(-1)?.stop ?? ""): string {
  const texts = parts.map(({ text, sign, stop }, place) => {
    const next = parts[place + 1];
    // What was the last sentence may have no full stop.
    const isOpen = next && !stop && !/[\n,;，；、]/.test(next.sign) && /[\p{L}\p{N})]$/u.test(text);
    const missing = /\p{Script=Han}$/u.test(text) ? "。" : ".";
    return (place > 0 ? sign : "") + text + (isOpen ? missing : next ? stop : end);
  });
  return texts.join("");
}

/** A text as it was, as it is in `own`, and as somebody has left it since. */
type Versions = [old: string, own: string, newer: string];

/** Where `join` has no text for both, both stand there. */
function joinedBy(start: RegExp, texts: Versions, join: (...part: Versions) => string | undefined): string {
  const signs = texts.flatMap((text) => partsOf(text, start).slice(1)).map(({ sign }) => sign);
  const usualSign = signs.find(Boolean) ?? (/\p{Script=Han}/u.test(texts[1]) ? "" : " ");
  const [old = [], own = [], newer = []] = texts.map((text) => partsOf(text, start, usualSign));
  const parts = mergedPieces(old, own, newer, (was, part, other) => {
    const text = join(was.text, part.text, other.text);
    return text === undefined ? [other, part] : [{ ...part, text }];
  });
  const [end = "", ownEnd = "", newerEnd = ""] = [old, own, newer].map((all) => all.at(-1)?.stop);
  return joinedParts(
    parts,
    mergedValue(end, ownEnd, newerEnd, () => ownEnd),
  );
}

/** Whether a sentence says more than what it says otherwise: it goes on, or is another one that has come for it. */
function saysMore(sentence: string, was: string): boolean {
  const [words, others] = [sentence, was].map((text) => partOf(text.toLowerCase()).words);
  return sentence.startsWith(was) || !Array.from(words ?? []).some((word) => others?.has(word));
}

/** A record's text that two have changed. Of a clause that both have changed, it has the one in `own`. */
export function joinedField(texts: Versions, isLong: boolean): string {
  return joinedBy(SENTENCES, texts, (was, own, newer) => {
    let isTorn = false;
    const text = joinedBy(CLAUSES, [was, own, newer], (_, clause) => {
      isTorn = true;
      return clause;
    });
    if (!isTorn) return text;
    if (isLong && saysMore(newer, was)) return undefined;
    // Of two addresses, none is made that nobody has written.
    const clauses = partsOf(text, CLAUSES).map((part) => part.text);
    return partsOf(own, CLAUSES).every((part) => clauses.includes(part.text)) ? text : own;
  });
}

/** What a text hasn't said yet goes below it. */
export function withOthers(text: string, other: string): string {
  const known = new Set(partsOf(text, SENTENCES).map(({ key }) => key));
  const others = partsOf(other, SENTENCES).filter(({ key }) => !known.has(key));
  return [text, joinedParts(others)].filter(Boolean).join("\n\n");
}
