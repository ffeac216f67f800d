import { partsOf, SENTENCES, wordsOf } from "./field-words";

type Texts = [old: string, own: string, newer: string];
type Join = (texts: Texts) => string;
/** What stands between the things of a list, and how each of them looks, if not anyhow. */
type Look = [sign: string, thing?: RegExp];

/** Where a bracket is left open, nobody knows which sign divides two people. */
const CLOSED = /^[^()]*(?:\([^()]*\)[^()]*)*$/;
/** "TP 1234 / TP 1240" and "12 € / day" are none. */
const PEOPLE: Look[] = [
  [" ; ", CLOSED],
  ["; ", CLOSED],
  [", ", /^[^()]+ \(.+\)$/],
  [" / ", /^[^,:;]+: /],
];
const FACTS: Look[] = [["; "], [", "]];

/** What stands behind the name, outside brackets. */
const signBehindName = (thing: string) => /^(?:[^()]|\([^()]*\))*?(: | [-–] )/.exec(thing)?.[1];

/** Whether all are people, written alike, and somebody who was there is still in each text. */
function arePeople(lists: string[][], look: RegExp): boolean {
  const nameOf = (thing: string) => /\p{L}+/u.exec(thing)?.[0];
  const names = new Set(lists[0]?.map(nameOf));
  const isOne = (thing: string) => look.test(thing) && partsOf(wordsOf(thing), SENTENCES).length < 2;
  return (
    lists.flat().every(isOne) &&
    new Set(lists.flat().map(signBehindName)).size === 1 &&
    lists.every((things) => things.some((thing) => names.has(nameOf(thing))))
  );
}

/** Some of the texts may have one thing as yet. */
function joinedThings(texts: Texts, looks: Look[], join: Join): string | undefined {
  if (texts.some((text) => text.includes("\n"))) return undefined;
  for (const [sign, look] of looks) {
    const outsideBrackets = new RegExp(`${sign}(?![^()]*\\))`);
    const lists = texts.map((text) => text.split(outsideBrackets));
    if (lists.every((things) => things.length < 2) || (look && !arePeople(lists, look))) continue;
    return join(lists.map((things) => things.join("\n")) as Texts).replaceAll("\n", sign);
  }
  return undefined;
}

/** What is known of somebody, if nobody has changed anything else. */
function joinedFacts(texts: Texts, join: Join): string | undefined {
  const parts = texts.map((text) => /^(.* \()([^()]*)(\).*)$/s.exec(text) ?? []);
  const around = new Set(parts.map(([, before, , behind]) => `${before}\n${behind}`));
  const facts =
    around.size === 1 && joinedThings(parts.map(([, , facts = ""]) => facts) as Texts, FACTS, join);
  return facts ? `${parts[0]?.[1]}${facts}${parts[0]?.[3]}` : undefined;
}

/**
 * Joins people on one line, as in "Ana: vegan; Tom: late", or what is known of one, as in "Ana (vegan, no nuts)", as if each thing
 * had a line of its own.
 */
export const joinedOneLine = (texts: Texts, join: Join) =>
  joinedThings(texts, PEOPLE, join) || joinedFacts(texts, join);
