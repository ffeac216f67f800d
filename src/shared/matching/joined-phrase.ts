import { commonPlaces } from "@shared/util/common-places";
import { OPEN_BRACKET } from "./line-parts";
import { isWord, wordsIn } from "./words-in";

/** What somebody has put in place of the old words from `start` to `end`, or between two. */
interface Edit {
  start: number;
  end: number;
  was: string;
  words: string;
}

function editsOf(old: string[], next: string[]): Edit[] {
  const edits: Edit[] = [];
  let [start, first] = [0, 0];
  for (const [end, now] of [...commonPlaces(old, next), [old.length, next.length] as const]) {
    if (end > start || now > first)
      edits.push({ start, end, was: old.slice(start, end).join(""), words: next.slice(first, now).join("") });
    [start, first] = [end + 1, now + 1];
  }
  return edits;
}

/** Whether the second one, such as "late" or "(late)", could be read as going on with the first one. */
function goesOn(first: string, second: string): boolean {
  const [start = ""] = second.trim();
  return isWord(first.trim().at(-1)) && (isWord(start) || OPEN_BRACKET.test(start));
}

/** Of what both have added in one place, " soon" stands before ". Vegan", and "Vegan. " before "Old ". */
const inOrder = (one: Edit, other: Edit) =>
  one.start - other.start ||
  one.end - other.end ||
  Number(goesOn(one.words, other.words)) - Number(goesOn(other.words, one.words));

/** Whether both have put other words in one place, or one goes on with words that the other one has changed. */
function isClash(one: Edit, other: Edit, old: string[]): boolean {
  const [first, second] = [one, other].sort(inOrder) as [Edit, Edit];
  if (first.end > second.start) return true;
  if (old.slice(first.end, second.start).join("").trim()) return false;
  const isOpen = goesOn(first.words || first.was, second.words || second.was);
  const [isNew, isNext] = [!first.was, !second.was];
  // What was added behind words that are gone may be about somebody in them.
  if (isNext && !first.words && isWord(first.was.trim().at(-1))) return true;
  if (isNew && isNext && first.start === second.start) return isOpen || !goesOn(second.words, first.words);
  // "9 sharp" is "10 sharp" once the number has been corrected.
  if (isNew !== isNext) return isOpen && /\p{L}/u.test(first.was + second.was);
  return isOpen && (isNew || !first.words || !second.words);
}

/** A few words that two have changed, or nothing where the changes don't go together. */
export function joinedPhrase(texts: string[]): string | undefined {
  const [old = [], own = [], newer = []] = texts.map(wordsIn);
  const theirs = editsOf(old, newer);
  const isSame = (one: Edit, other: Edit) =>
    one.start === other.start && one.end === other.end && one.words === other.words;
  const mine = editsOf(old, own).filter((edit) => !theirs.some((other) => isSame(edit, other)));
  if (mine.some((edit) => theirs.some((other) => isClash(edit, other, old)))) return undefined;
  let [text, place] = ["", 0];
  for (const { start, end, words } of [...theirs, ...mine].sort(inOrder)) {
    text += old.slice(place, start).join("") + words;
    place = end;
  }
  return text + old.slice(place).join("");
}
