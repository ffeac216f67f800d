import { commonPlaces } from "../matching/common-places";
import { mergedValue } from "./merged-value";
import type { Versions } from "./shared-stretches";

/** "9:30" is one, and so is each Chinese sign, and all that stands between words. */
const WORDS = /\p{Script=Han}|[\p{L}\p{N}](?:[^\s\p{Script=Han}]*[^\s\p{P}\p{S}\p{Script=Han}])?|./gsu;

/**
 * A clause with the changes of both, if there is a word between them that both have kept: "at 10 from the old hotel" of "at 9
 * from the hotel". A number is no such word: of two telephone numbers, none is made that nobody has written.
 */
export function joinedClause(texts: Versions<string>): string | undefined {
  const [old = [], own = [], newer = []] = texts.map((text): string[] => text.match(WORDS) ?? []);
  const newerPlaces = new Map([...commonPlaces(old, newer), [old.length, newer.length]]);
  let [text, starts] = ["", [0, 0, 0]];
  for (const [place, ownPlace] of [...commonPlaces(old, own), [old.length, own.length] as const]) {
    const [word = "", newerPlace] = [old[place], newerPlaces.get(place)];
    if (newerPlace === undefined || (place < old.length && !/\p{L}/u.test(word))) continue;
    const ends = [place, ownPlace, newerPlace];
    const [was = "", mine = "", theirs = ""] = [old, own, newer].map((words, n) =>
      words.slice(starts[n], ends[n]).join(""),
    );
    const between = mergedValue<string | undefined>(was, mine, theirs, () => undefined);
    if (between === undefined) return undefined;
    text += between + word;
    starts = ends.map((end) => end + 1);
  }
  return text;
}
