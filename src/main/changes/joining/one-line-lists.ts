import { partsOf, SENTENCES, wordsOf } from "./field-words";
import { mergedValue } from "./merged-value";

type Texts = [old: string, own: string, newer: string];
type Join = (texts: Texts) => string;
/** What stands between the things of a list, and how each of them looks, if not anyhow. */
type Look = [sign: string, thing?: RegExp];

/** Where a bracket is left open, nobody knows which sign divides two people. "TP 1234 / TP 1240" and "12 € / day" are none. */
const PEOPLE: Look[] = [
  ["; ", /^[^()]*(?:\([^()]*\)[^()]*)*$/],
  [", ", /^[^()]+ \(.+\)$/],
  [" / ", /^[^,:;]+: /],
];
const FACTS: Look[] = [["; "], [", "]];

/** The full stop of all. That of "6 p.m." isn't. */
const END = /(?<!\.\p{L})\.$/u;

/** Whether all are people, and somebody who was there is still in each text. */
function arePeople(lists: string[][], look: RegExp): boolean {
  const nameOf = (thing: string) => /\p{L}+/u.exec(thing)?.[0];
  const names = new Set(lists[0]?.map(nameOf));
  return (
    lists.flat().every((thing) => look.test(thing)) &&
    lists.every((things) => things.some((thing) => names.has(nameOf(thing))))
  );
}

/** Joins a list on one line as if each thing had a line of its own. Some of the texts may have one thing as yet. */
function joinedThings(versions: Texts, looks: Look[], join: Join): string | undefined {
  const texts = versions.map((text) => text.trim());
  const hasMore = (text: string) => text.includes("\n") || partsOf(wordsOf(text), SENTENCES).length > 1;
  if (texts.some(hasMore)) return undefined;
  const [was = "", own = "", newer = ""] = texts.map((text) => END.exec(text)?.[0]);
  for (const [sign, look] of looks) {
    const outsideBrackets = new RegExp(`${sign}(?![^()]*\\))`);
    const lists = texts.map((text) => text.replace(END, "").split(outsideBrackets));
    if (lists.every((things) => things.length < 2) || (look && !arePeople(lists, look))) continue;
    const joined = join(lists.map((things) => things.join("\n")) as Texts).replaceAll("\n", sign);
    return joined && joined + mergedValue(was, own, newer, () => own);
  }
  return undefined;
}

/** People on one line, as in "Ana: vegan; Tom: late". */
export const joinedPeople = (texts: Texts, join: Join) => joinedThings(texts, PEOPLE, join);

/** What is known of somebody, as in "Ana (vegan, no nuts)", if nobody has changed anything else. */
export function joinedFacts(texts: Texts, join: Join): string | undefined {
  const parts = texts.map((text) => /^(.* \()([^()]*)(\).*)$/s.exec(text) ?? []);
  const around = new Set(parts.map(([, before, , behind]) => `${before}\n${behind}`));
  const facts =
    around.size === 1 && joinedThings(parts.map(([, , facts = ""]) => facts) as Texts, FACTS, join);
  return facts ? `${parts[0]?.[1]}${facts}${parts[0]?.[3]}` : undefined;
}
