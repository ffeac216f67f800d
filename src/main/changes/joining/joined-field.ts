import { partOf } from "../matching-parts";
import { mergedPieces, type Piece } from "./merged-pieces";
import { mergedValue } from "./merged-value";

/** A line, a sentence or a clause. */
interface Part extends Piece {
  /** What stands before it. */
  sign: string;
}

const [LINES, SENTENCES, CLAUSES] = [
  /(?<=\S)(?=\s*\n)/,
  // The point of "Dr." and "z. B." ends none.
  /(?<=[.!?]["”’»)]?)(?<!(?<!\p{L})(?:Dr|Mrs?|Ms|Prof|St|Nr|\p{L})\.)(?=\s)|(?<=[。！？])/u,
  /(?=[,;](?!\d)|[，；、])/,
];
const SIGN = /^[\s,;，；、]*/;
const STOP = /[.。]$/;

/** The first one has the sign that stands before the others. */
function partsOf(text: string, start: RegExp, usualSign = ""): Part[] {
  if (!text) return [];
  return text.split(start).map((whole, place) => {
    const sign = SIGN.exec(whole)?.[0] ?? "";
    const part = whole.slice(sign.length);
    return { text: part, key: part.replace(STOP, ""), sign: place > 0 ? sign : usualSign, isThing: true };
  });
}

const joinedParts = (parts: Part[]) =>
  parts.reduce((text, { sign, text: next }) => {
    if (!text) return next;
    // What was the last sentence may have no full stop.
    const isOpen = /^[^\n,;，；、]*$/.test(sign) && /[\p{L}\p{N})]$/u.test(text);
    const stop = /\p{Script=Han}$/u.test(text) ? "。" : ".";
    return text + (isOpen ? stop : "") + sign + next;
  }, "");

/** The sentences that another text doesn't have. */
function othersOf(text: string, other: string): string {
  const sentencesOf = (whole: string) =>
    partsOf(whole, LINES).flatMap((line) => partsOf(line.text, SENTENCES, line.sign));
  const known = new Set(sentencesOf(other).map(({ key }) => key));
  return joinedParts(sentencesOf(text).filter(({ key }) => !known.has(key)));
}

/** A text as it was, as it is in `own`, and as somebody has left it since. */
type Versions = [old: string, own: string, newer: string];

function joinedBy(start: RegExp, texts: Versions, joinVersions: (...part: Versions) => string): string {
  const signs = texts.flatMap((text) => partsOf(text, start).slice(1)).map(({ sign }) => sign);
  const [old = [], own = [], newer = []] = texts.map((text) => partsOf(text, start, signs.find(Boolean)));
  const parts = mergedPieces(old, own, newer, (was, part, other) => [
    { ...part, text: joinVersions(was.text, part.text, other.text) },
  ]);
  return joinedParts(parts);
}

/** The last part has none, so that others can follow it. */
function withoutStop(texts: Versions, join: (texts: Versions) => string): string {
  const [old = "", own = "", newer = ""] = texts.map((text) => STOP.exec(text)?.[0] ?? "");
  const text = join(texts.map((each) => each.replace(STOP, "")) as Versions);
  return text.replace(STOP, "") + mergedValue(old, own, newer, () => own);
}

/** Nothing where both have changed the same clause. */
function joinedClauses(...texts: Versions): string | undefined {
  let isTorn = false;
  const text = withoutStop(texts, (sentences) =>
    joinedBy(CLAUSES, sentences, () => {
      isTorn = true;
      return "";
    }),
  );
  return isTorn ? undefined : text;
}

function joinedSentences(...texts: Versions): string {
  let isChosen = false;
  const text = withoutStop(texts, (lines) =>
    joinedBy(SENTENCES, lines, (...versions) => {
      const joined = joinedClauses(...versions);
      isChosen ||= joined === undefined;
      return joined ?? versions[1];
    }),
  );
  // Who has made one sentence of two has taken out what the other one still has.
  const [words, old, own, newer] = [text, ...texts].map((each) => partOf(each).words);
  const isLost = (word: string) => own?.has(word) && newer?.has(word) && !words?.has(word);
  return isChosen && Array.from(old ?? []).some(isLost)
    ? `${texts[2]} ${othersOf(texts[1], texts[2])}`
    : text;
}

/** A record's text that two have changed. Of a sentence in which both have changed the same clause, it has the one in `own`. */
export const joinedField = (...texts: Versions): string => joinedBy(LINES, texts, joinedSentences);

/** What a text hasn't said yet goes below it. */
export const withOthers = (text: string, other: string): string =>
  [text, othersOf(other, text)].filter(Boolean).join("\n\n");
