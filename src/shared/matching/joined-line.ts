import { isWord, placesBefore, wordsIn } from "./words-before";

/** What somebody has put in place of the old words from `start` to `end`, or between two. */
interface Edit {
  start: number;
  end: number;
  was: string;
  words: string;
  /** Whether what comes next has come from elsewhere, and whether it has lost the words there that it followed. */
  isCut: boolean;
  isRenamed: boolean;
}

/** The old words that are left, in their order now, and what was added behind each. */
function versionOf(old: string[], next: string[]) {
  const order: number[] = [];
  const added = old.map(() => "");
  for (const [now, was] of placesBefore(old, next).entries()) {
    if (was < 0) added[order.at(-1) ?? 0] += next[now] ?? "";
    else order.push(was);
  }
  const kept = order.toSorted((one, other) => one - other);
  const [above, below, follower] = [
    new Map<number, number>(),
    new Map<number, number>(),
    new Map<number, number>(),
  ];
  for (const [n, place] of kept.entries()) {
    above.set(place, kept[n - 1] ?? -1);
    below.set(place, kept[n + 1] ?? old.length);
  }
  for (const [n, place] of order.entries()) follower.set(place, order[n + 1] ?? old.length);
  const textBetween = (place: number, end: number) => old.slice(place + 1, end).join("");
  const edits = kept
    .map((place): Edit => {
      const [end, next] = [below.get(place) ?? 0, follower.get(place) ?? 0];
      const isCut = end !== next;
      const isRenamed = isCut && isWord(textBetween(above.get(next) ?? 0, next));
      return {
        start: place + 1,
        end,
        was: textBetween(place, end),
        words: added[place] ?? "",
        isCut,
        isRenamed,
      };
    })
    .filter((edit) => edit.was || edit.words || edit.isCut);
  return { order, added, below, edits, isSorted: edits.some(({ isCut }) => isCut) };
}

type Version = ReturnType<typeof versionOf>;

/** A new line is none. */
const withoutBlanks = (words: string) => words.replace(/^ +| +$/g, "");

/** Whether it goes on with the words before it, as " to nuts" does, but not ", no nuts". */
const goesOn = (words: string) => isWord(withoutBlanks(words)[0]);

/** A new line parts more than any other sign. */
const LINE = "\uFFFF";
const withLines = (words: string) => words.replaceAll("\n", LINE).trim();

/** Whether one says what the other does, and more of that kind: ", no nuts, ill" and ", ill", but not "Dr. Lee, " and "Dr. " */
function saysToo(one: string, other: string): boolean {
  const [before = "", behind = ""] = isWord(other) ? one.split(other) : [];
  const isKind = (text: string) => !text || text[0] === other[0];
  return one === other || (isWord(other) && one.includes(other) && isKind(before) && isKind(behind));
}

/** Whether its sign parts smaller things: to "Ana", " - ill" adds something about her, if the other one is ", Tom - late". */
function isSmaller(one: string, other: string): boolean {
  const [[sign], others] = [withLines(one), withLines(other)];
  return !isWord(sign) && sign !== others[0] && wordsIn(others).includes(sign ?? "");
}

/** The signs that part its words. A point may only shorten one, and quotes part nothing. */
const signsIn = (words: string) =>
  wordsIn(words).filter((word) => !isWord(word) && /[^.\p{Pi}\p{Pf} ]/u.test(word));

/**
 * Whether what comes next may belong to somebody new, as behind "late; Tom: ", or only follows more of the kind that is added to it,
 * as behind "late, " or "late, very "
 */
function isAboutOthers(words: string, added: string): boolean {
  const signs = signsIn(words);
  const kinds = new Set([...signs, ...signsIn(added).slice(0, 1)]);
  return kinds.size > 1 && signs.some((sign) => sign !== withoutBlanks(words).at(-1));
}

/**
 * Whether it goes on with words that the other one has changed, or may be about somebody whom that one has put before it, or
 * taken out.
 */
function isBehind(edit: Edit, before: Edit, old: string[]): boolean {
  if (edit.was || edit.start < before.end) return false;
  const next = old.findIndex((word, place) => place >= before.end && isWord(word));
  if (next >= 0 && next < edit.start) {
    const sign = withoutBlanks(old.slice(before.end, next).join(""));
    const isSameFact = signsIn(old.slice(next, edit.start).join("")).length === 0;
    return (
      isSameFact &&
      withoutBlanks(before.words).startsWith(sign) &&
      isAboutOthers(before.words + sign, edit.words)
    );
  }
  if (edit.start > before.end) return false;
  const isOpen = before.was ? /\p{L}/u.test(before.was) : goesOn(before.words);
  const isSomebody = before.was !== "" && signsIn(before.words).length > signsIn(before.was).length;
  const isGone = !isWord(before.words) && isAboutOthers(before.was, edit.words);
  return isSomebody || isGone || (isOpen && goesOn(edit.words));
}

/** Whether it is about what the other one has put elsewhere, or given to somebody else. */
const isMoved = (edit: Edit, cut: Edit) =>
  (cut.isCut && edit.start === cut.end && (edit.was !== "" || goesOn(edit.words))) ||
  (cut.isRenamed && edit.start === cut.start && edit.words !== "");

/** Whether both have put other words in one place, or one has taken out what the other has changed or gone on with. */
function isClash(one: Edit, other: Edit, old: string[]): boolean {
  const isIn = (each: Edit, all: Edit) => each.start >= all.start && each.end <= all.end;
  const isSaid = saysToo(one.words, other.words) || saysToo(other.words, one.words);
  if (isSaid && (isIn(one, other) || isIn(other, one))) return false;
  if (one.start < other.end && other.start < one.end) return true;
  // Each has the other's sign within it, so nobody knows which of them adds to the other.
  if (one.start === other.start && isSmaller(one.words, other.words) && isSmaller(other.words, one.words))
    return true;
  return [[one, other] as const, [other, one] as const].some(
    (pair) => isMoved(...pair) || isBehind(...pair, old),
  );
}

/**
 * What stands first of what both have put in one place. To "Ana: ill", ", late" adds something about her, and "; Tom: late"
 * somebody else. Unicode has these signs in that order.
 */
function orderOf(words: string, { below }: Version, old: string[], place: number): string {
  const [sign = ""] = withLines(words);
  if (sign === old[place + 1]) return LINE;
  if (!below.has(place + 1)) return "\uFFFE";
  return goesOn(words) ? "" : sign;
}

/**
 * A line that two have changed, in any language. Where nobody can tell what belongs together, there is none: it could be an
 * allergy. Of two additions of one kind, that of `newer` stands first.
 */
export function joinedLine(texts: [old: string, own: string, newer: string]): string | undefined {
  if (!texts.every(isWord)) return undefined;
  const [old = [], own = [], newer = []] = texts.map(wordsIn);
  const [mine, theirs] = [versionOf(old, own), versionOf(old, newer)];
  if (mine.isSorted && theirs.isSorted) return undefined;
  if (mine.edits.some((edit) => theirs.edits.some((other) => isClash(edit, other, old)))) return undefined;
  // Many facts share a word, such as "seat", so that one may seem to have gone elsewhere in part.
  const isTorn = ({ isCut, start }: Edit) =>
    isCut &&
    isWord(old.slice(0, start).findLast((word) => word !== " ")) &&
    isWord(old.slice(start).find((word) => word !== " "));
  if ([mine, theirs].some(({ edits }) => edits.some(isTorn))) return undefined;

  // What one has added goes right behind the words that it followed, wherever the other one has put these.
  const [base, other] = mine.isSorted ? [mine, theirs] : [theirs, mine];
  const joined = base.order.flatMap((place) => {
    const word = other.below.has(place) ? old[place] : "";
    const here = base.added[place] ?? "";
    const there = other.added.slice(place, base.below.get(place)).join("");
    if (saysToo(here, there)) return [word, here];
    if (saysToo(there, here)) return [word, there];
    const signs =
      (base.edits.some(({ isCut, start }) => isCut && start === place + 1) &&
        /[\p{P}\p{Sm}\s]*$/u.exec(here)?.[0]) ||
      "";
    const words = here.slice(0, here.length - signs.length);
    const isBefore = orderOf(there, other, old, place) < orderOf(words, base, old, place);
    const isFirst = other.added[place] && !isSmaller(words, there) && (isSmaller(there, words) || isBefore);
    return isFirst ? [word, there, words, signs] : [word, words, there, signs];
  });
  return joined.join("");
}
