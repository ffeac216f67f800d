import { partOf } from "../matching/parts";
import { bothOf, sharedLines, withoutLines } from "./added-parts";
import { joinedParts, LINES, type Part, partsOf, placeOf, without } from "./field-parts";
import { joinedClause } from "./joined-clause";
import { mergedValue } from "./merged-value";
import { sharedStretches, type Versions } from "./shared-stretches";

/** Also behind "Dr." and "a.m.", since a text is cut only where its other versions can be cut, too. */
const SENTENCES = /(?<=\S)(?=\s*\n)|(?<=[.!?]["”’»)]?)(?=\s)|(?<=[。！？])/;
const CLAUSES = /(?=[,;](?!\d|$)|[，；、](?!$))/;

/** Without their last full stops. */
const textsOf = (lists: Versions<Part[]>) => lists.map((parts) => joinedParts(parts, "")) as Versions<string>;

/**
 * Cuts the texts where all three can be cut, and takes each stretch as the one who has changed it has left it: of "At 9 a.m. No
 * nuts." the user's "At 10 a.m." and the draft's "No nuts or eggs." What both have changed is as `join` tells.
 */
function joinedBy(
  start: RegExp,
  texts: Versions<string>,
  join: (stretch: Versions<Part[]>) => string,
): string {
  const signs = texts.flatMap((text) => partsOf(text, start).slice(1)).map(({ sign }) => sign);
  const usualSign = signs.find(Boolean) ?? (/\p{Script=Han}/u.test(texts[1]) ? "" : " ");
  const lists = texts.map((text) => partsOf(text, start, usualSign)) as Versions<Part[]>;
  const lines = sharedLines(texts);
  const parts = sharedStretches(lists).flatMap((stretch): Part[] => {
    const [was, own, newer] = stretch;
    if (was.length === 0) return bothOf(withoutLines(own, lines), newer, texts);
    const isInBoth = own.length > 0 && newer.length > 0;
    const text = mergedValue(...textsOf(stretch), () =>
      // What one has taken out is still there if the other one has changed it, such as "Has a dog, Bo."
      isInBoth ? join(stretch) : joinedParts(without([...own, ...newer], was), ""),
    );
    if (!text && !isInBoth) return [];
    const merged = (key: "sign" | "stop", place: number) => {
      const [before = "", mine = before, theirs = before] = stretch.map((list) => list.at(place)?.[key]);
      return mergedValue(before, mine, theirs, () => mine);
    };
    return [{ text, sign: merged("sign", 0), stop: merged("stop", -1) }];
  });
  const [end = "", ownEnd = end, newerEnd = end] = lists.map((all) => all.at(-1)?.stop);
  // Who has made "Trains." "Trains and hikes" wants no full stop behind "Boats" either, if that is last now.
  const isOpen = mergedValue(end, ownEnd, newerEnd, () => ownEnd) === "";
  return isOpen ? joinedParts(parts, "") : joinedParts(parts);
}

/** Whether a sentence goes on, as "Vegan, no nuts" does after "Vegan", or is another one that has come for it. */
function saysMore(sentence: string, was: string): boolean {
  const [words, others] = [sentence, was].map((text) => partOf(text.toLowerCase()).words);
  return sentence.startsWith(was) || !Array.from(words ?? []).some((word) => others?.has(word));
}

/** Sentences that both have changed. Where they have changed the same words, the clause is as in `own`. */
function joinedSentences(stretch: Versions<Part[]>, isLong: boolean): string {
  const [old, own, newer] = stretch;
  const [was, mine, theirs] = textsOf(stretch);
  let isTorn = false;
  const text = joinedBy(CLAUSES, [was, mine, theirs], (clauses) => {
    const joined = joinedClause(textsOf(clauses));
    isTorn ||= joined === undefined;
    return joined ?? textsOf(clauses)[1];
  });
  if (!isTorn) return text;
  // If one has made "Call 123 and ask for Ben." of two sentences, the other one's "Call 124." stands behind it.
  const isOther = stretch.some(({ length }) => length > 1) || saysMore(theirs, was);
  if (isLong && isOther) return joinedParts([...newer, ...without(own, old)], "");
  // Of the addresses "Rua B, 5, Horta" and "Rua C, 12, Faro", none is made that nobody has written.
  return without(partsOf(mine, CLAUSES), partsOf(text, CLAUSES)).length === 0 ? text : mine;
}

/** A record's text that two have changed. */
export function joinedField(texts: Versions<string>, isLong: boolean): string {
  return joinedBy(SENTENCES, texts, (stretch) => joinedSentences(stretch, isLong));
}

/** What a text hasn't said yet goes below it: of "Has a dog. No nuts." that's "No nuts." if it has the line "Has a dog." */
export function withOthers(text: string, other: string): string {
  const [known = [], lines = []] = [text, other].map((each) =>
    partsOf(each, LINES).map((line) => partsOf(joinedParts([line]), SENTENCES, line.sign)),
  );
  const others = lines.flatMap((line) => {
    if (known.some((each) => placeOf(each, line) >= 0)) return [];
    const said = known.find((each) => placeOf(line, each) >= 0);
    return said ? line.toSpliced(placeOf(line, said), said.length) : line;
  });
  return [text, joinedParts(others)].filter(Boolean).join("\n\n");
}
