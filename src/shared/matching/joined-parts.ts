import { isShortened, type LinePart, type LineVersions, nameIn } from "./line-parts";
import { matches } from "./matches";
import { partOf, sharesWith } from "./parts";

const partsOf = (parts: LinePart[]) =>
  parts.map(({ text }) => partOf(text.toLowerCase(), `${nameIn(text)}:`));

/** Where each part stood before, or -1. Somebody is known by the name, whatever is said of them now. */
function placesBefore(old: LinePart[], next: LinePart[]): number[] {
  const [before, now] = [partsOf(old), partsOf(next)];
  const known = matches(before, now);
  const places = now.map((part) => before.indexOf(known.get(part) ?? part));
  for (const [n, { text }] of next.entries()) {
    const name = places[n] === -1 && nameIn(text);
    if (name) places[n] = old.findIndex((part, was) => nameIn(part.text) === name && !places.includes(was));
  }
  return places;
}

/** "vegan. tom late" is "vegan", and more that may be about somebody else. */
function withNewSentence(part: LinePart, was = part.text): LinePart[] {
  const more = part.text.startsWith(was) && /^([.!?]\s+)(.+)$/s.exec(part.text.slice(was.length));
  const [, sign = "", text = ""] = more || [];
  const next = text ? [{ sign, text }] : [];
  return [{ ...part, text: text ? was : part.text }, ...next];
}

function versionOf(old: LinePart[], next: LinePart[]) {
  const places = placesBefore(old, next);
  const known = new Map<number, LinePart>();
  const added = new Map([-1, ...old.keys()].map((place): [number, LinePart[]] => [place, []]));
  let above = -1;
  for (const [n, place] of places.entries()) {
    const parts = withNewSentence(next[n] as LinePart, old[place]?.text);
    if (place >= 0) known.set(place, parts.shift() as LinePart);
    if (place >= 0) above = place;
    added.get(above)?.push(...parts);
  }
  const order = places.filter((place) => place >= 0);
  return { order, isSorted: order.some((place, n) => place < (order[n - 1] ?? -1)), known, added };
}

type Version = ReturnType<typeof versionOf>;

const isSentence = ({ sign }: LinePart) => /^[.!?؟。！？।]/.test(sign);
/** Names begin with a capital, also in "Tom late". */
const hasName = ({ text }: LinePart) => nameIn(text) !== "" || /^\p{Lu}/u.test(text);
const isNew = (part: LinePart) => isSentence(part) || hasName(part);

/** Whether "He is ill" or "no nuts" may be about somebody in the words before it, which are gone. */
function isAbout(gone: string, next: LinePart): boolean {
  if (isSentence(next)) return gone !== "" && nameIn(next.text) === "";
  return /\p{Lu}/u.test(gone) && !hasName(next);
}

/** What a version has taken out between the last part that is left and the end of another one. */
function goneBefore(place: number, last: number, old: LinePart[], { known }: Version): string {
  const [was = "", now = ""] = [old[last], known.get(last)].map((part) => part?.text);
  if (place === last) return was.startsWith(now) ? was.slice(now.length) : "";
  // Who has written a text in another language has taken nobody out of it.
  const isOtherText = was && sharesWith([partOf(was)])(partOf(now)).every((share) => share === 0);
  const gone = old.slice(last + 1, place + 1).map(({ text }) => text);
  return known.has(place) || isOtherText ? "" : gone.join();
}

/** What only one has changed is as that one left it. */
export const changed = ([old, own, newer]: LineVersions) => (own === old ? newer : own);

/**
 * What was added goes behind the part that it followed, wherever the other one has put that. `join` gives a part that both have
 * changed.
 */
export function joinedParts(
  [old = [], own = [], newer = []]: LinePart[][],
  join: (texts: LineVersions) => string | undefined,
): string | undefined {
  const [mine, theirs] = [versionOf(old, own), versionOf(old, newer)];
  if (mine.isSorted && theirs.isSorted) return undefined;
  const left = new Map<number, LinePart>();
  for (const [place, { sign, text }] of old.entries()) {
    const [one, other] = [mine.known.get(place), theirs.known.get(place)];
    if (!one || !other) {
      if ((one ?? other ?? { text }).text !== text) return undefined;
      continue;
    }
    const joined = join([text, one.text, other.text]);
    if (joined === undefined) return undefined;
    left.set(place, { sign: changed([sign, one.sign || sign, other.sign || sign]), text: joined });
  }

  const joined = new Map<number, LinePart[]>();
  let last = -1;
  for (const place of [-1, ...old.keys()]) {
    if (left.has(place)) last = place;
    const [newest = [], own = []] = [theirs, mine].map(({ added }) => added.get(place));
    const isOrphan = (added: LinePart[], other: Version) =>
      added.some((part) => isAbout(goneBefore(place, last, old, other), part));
    if (isOrphan(newest, mine) || isOrphan(own, theirs)) return undefined;
    // What both have added is there once. Somebody new comes behind what is new about others.
    const others = own.filter(({ text }) => !newest.some((part) => part.text === text));
    const added = newest.some(isNew) && !others.some(isNew) ? [...others, ...newest] : [...newest, ...others];
    joined.set(last, [...(joined.get(last) ?? [left.get(last) ?? []].flat()), ...added]);
  }
  const { order } = mine.isSorted ? mine : theirs;
  const sign = [...newer, ...own, ...old].find((part) => part.sign)?.sign ?? "";
  const parts = [-1, ...order].flatMap((place) => joined.get(place) ?? []);
  const texts = parts.map((part, n) => {
    const between = n > 0 ? part.sign || sign : "";
    return (isShortened(parts[n - 1]?.text) ? between.replace(/^\./, "") : between) + part.text;
  });
  return texts.join("") || undefined;
}
