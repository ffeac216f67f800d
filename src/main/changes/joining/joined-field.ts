import { mergedPieces, type Piece } from "./merged-pieces";
import { mergedValue } from "./merged-value";

/** A line, a sentence or a clause. */
interface Part extends Piece {
  /** What stands before it. */
  sign: string;
}

const [LINES, SENTENCES, CLAUSES] = [
  /(?<=\S)(?=\s*\n)/,
  /(?<=[.!?]["”’»)]?)(?=\s)|(?<=[。！？])/,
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
  return text + mergedValue(old, own, newer, () => own);
}

function joinedClauses(...texts: Versions): string {
  let isTorn = false;
  const text = withoutStop(texts, (sentences) =>
    joinedBy(CLAUSES, sentences, () => {
      isTorn = true;
      return "";
    }),
  );
  return isTorn ? texts[1] : text;
}

const joinedSentences = (...texts: Versions) =>
  withoutStop(texts, (lines) => joinedBy(SENTENCES, lines, joinedClauses));

/** A record's text that two have changed. Of a sentence in which both have changed the same clause, it has the one in `own`. */
export const joinedField = (...texts: Versions): string => joinedBy(LINES, texts, joinedSentences);

/** What a text hasn't said yet goes below it. */
export function withOthers(text: string, other: string): string {
  const sentencesOf = (whole: string) =>
    partsOf(whole, LINES).flatMap((line) => partsOf(line.text, SENTENCES, line.sign));
  const known = new Set(sentencesOf(text).map(({ key }) => key));
  const others = joinedParts(sentencesOf(other).filter(({ key }) => !known.has(key)));
  return [text, others].filter(Boolean).join("\n\n");
}
