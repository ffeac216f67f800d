import { changed, joinedParts } from "./joined-parts";
import { joinedPhrase } from "./joined-phrase";
import {
  BETWEEN_FACTS,
  BETWEEN_FEW,
  closedLength,
  isInBrackets,
  isShortened,
  type LineVersions,
  nameIn,
  partsIn,
  peopleIn,
} from "./line-parts";
import { markEnds, unmarkEnds } from "./sentence-ends";
import { isWord, wordsIn } from "./words-in";

/** The words that all begin with, and go on behind, such as a name. */
function startOf(texts: LineVersions): string {
  const [old = [], own = [], newer = []] = texts.map(wordsIn);
  const length = old.findIndex((word, n) => word !== own[n] || word !== newer[n]);
  const start = old.slice(0, Math.max(length, 0)).join("");
  const name = start.slice(0, closedLength(start));
  return texts.every((text) => isWord(text.slice(name.length))) ? name : "";
}

/** Joins the texts without what all begin and end with. */
function joinedWithin(
  texts: LineVersions,
  start: number,
  end: number,
  join: (texts: LineVersions) => string | undefined,
) {
  const joined = join(texts.map((text) => text.slice(start, text.length - end)) as LineVersions);
  const [old] = texts;
  return joined === undefined ? joined : old.slice(0, start) + joined + old.slice(old.length - end);
}

const joinedFacts = (texts: LineVersions, sign: RegExp) =>
  joinedParts(
    texts.map((text) => partsIn(text, sign)),
    joinedText,
  );

function joinedText(texts: LineVersions): string | undefined {
  const [old, own, newer] = texts;
  if (own === old || own === newer) return newer;
  if (newer === old) return own;
  const people = (nameIn(old) || texts.some((text) => text.includes("\n"))) && peopleIn(texts);
  if (people) return joinedParts(people, joinedText);
  const isIn = (sign: RegExp) => texts.some((text) => partsIn(text.replaceAll("\n", " "), sign).length > 1);
  const [sign = [BETWEEN_FEW].find(isIn), weaker] = BETWEEN_FACTS.filter(isIn);
  // A sentence stands for itself, but the first fact right behind a name.
  if (sign && (weaker || sign === BETWEEN_FACTS[0])) return joinedFacts(texts, sign);
  const firsts = texts.map((text) => (sign ? partsIn(text, sign)[0]?.text : text) ?? "") as LineVersions;
  const start = new Set(firsts).size > 1 ? startOf(firsts) : "";
  return joinedWithin(texts, start.length, 0, (rest) => {
    if (sign) return joinedFacts(rest, sign);
    return rest.every(isInBrackets) ? joinedWithin(rest, 1, 1, joinedText) : joinedPhrase(rest);
  });
}

const endOf = (line: string) => /(?<=\S)[.。!?]$/.exec(line)?.[0] ?? "";
const withoutEnd = (line: string) =>
  isShortened(line) ? line : line.slice(0, line.length - endOf(line).length);

/**
 * A line that two have changed, in any language: first the people in it, then what is said of each, and then the words. Where
 * nobody can tell what belongs together, there is none: it could be an allergy.
 */
export function joinedLine(texts: LineVersions): string | undefined {
  if (!texts.every(isWord)) return undefined;
  const lines = texts.map((text) => text.trimEnd());
  const sentences = markEnds(lines.map(withoutEnd));
  const joined = joinedText(sentences as LineVersions);
  const end = changed(lines.map(endOf) as LineVersions);
  return joined && unmarkEnds(joined) + (isShortened(joined) ? "" : end);
}
