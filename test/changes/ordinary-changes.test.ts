/*
 * Builds random but repeatable pairs of edits to one text, joins them, and compares the result
 * with a text in which both edits were made by construction. A seeded source of choices feeds the
 * builders, and each of them returns the text before, the two edited texts and the expected
 * outcome. The test hands the first three to the field or page join. Since every draw moves the
 * source on, the order of draws in a builder decides which case a seed stands for.
 */
import { joinedField } from "@main/changes/joining/joined-field";
import { joinedPage } from "@main/changes/joining/joined-page";
import { expect, it } from "vitest";

/** A text as it was, as Sefa drafts it, as the user has left it, and with both. */
type Texts = [was: string, own: string, newer: string, both: string];

/** The same choices each time. */
function choicesFrom(seed: number) {
  let state = seed;
  function below(count: number): number {
    // The state stays below 2^31, so the product is exact as a JavaScript number. A seed of 0
    // would stay 0 for good. From seed 1 the state becomes 48271, and below(4) answers 3.
    state = (state * 48_271) % 2_147_483_647;
    return state % count;
  }
  function some(list: string[], count: number): string[] {
    // Nothing drawn from the copy is put back, so the results differ from each other, and the
    // caller's constant stays whole.
    const left = [...list];
    return Array.from({ length: count }, () => left.splice(below(left.length), 1).join());
  }
  return { below, some, pick: <Value>(list: Value[]) => list[below(list.length)] as Value };
}
type Choices = ReturnType<typeof choicesFrom>;

/** Two things change, one by each of the two: it becomes another one, is taken out, or gets one before it. */
function changed(
  things: string[],
  touched: string[],
  added: string[],
  { some, pick }: Choices,
  write: (things: string[]) => string,
): Texts {
  // The outcome of an edit is settled once, here, so it is the same in the text with one edit and
  // in the text with both.
  const [own, newer] = some(touched, 2).map((thing, n) => {
    const other = added.slice(n, n + 1);
    const next = pick([other, [], [...other, thing]]);
    return (list: string[]) => list.flatMap((each) => (each === thing ? next : each));
  }) as [(list: string[]) => string[], (list: string[]) => string[]];
  return [write(things), write(own(things)), write(newer(things)), write(own(newer(things)))];
}

const TASKS = [
  ...["Book the ferry", "Call the hotel", "Send the offer", "Ask for the keys", "Print the tickets"],
  ...["Pay the guide", "Check the visa", "Water the plants", "Rest"],
];

function steps(choices: Choices): Texts {
  const tasks = choices.some(TASKS, TASKS.length);
  const things = tasks.splice(0, 3 + choices.below(4));
  // Numbers are given at writing time, so an inserted or removed task shifts those below.
  return changed(things, things, tasks, choices, (list) =>
    list.map((thing, place) => `${place + 1}. ${thing}`).join("\n"),
  );
}

/** In a text field, one leaves the numbers below as they are. */
function numberedLines(choices: Choices): Texts {
  const dot = choices.pick([". ", ") ", ". Mai: ", ". Juli, "]);
  // Here the number is part of the thing and given before the split: with three things kept, the
  // first spare one begins with 4.
  const tasks = choices.some(TASKS, TASKS.length).map((task, place) => `${place + 1}${dot}${task}`);
  const things = tasks.splice(0, 3 + choices.below(4));
  return changed(things, things, tasks, choices, (list) => list.join("\n"));
}

const PEOPLE = ["Ana Costa", "Dr. Lee", "Mrs. Silva", "Tom", "Zoé", "Leo (7)"];
const FACTS = [
  ...["vegan", "no nuts", "aisle seat", "room 12", "tel. 044 555 12 90", "call after 18:00", "extra bed"],
  ...["geb. 12.5.1981", "late check-in", "has a dog", "passport C4812", "afraid of boats", "two suitcases"],
  ...["likes jazz", "visa until 12/2027"],
];
/** What stands before a person, behind the name, between two facts, and behind the last one. */
const LOOKS = [
  ["\n", ": ", ", "],
  ["\n", " - ", ", "],
  ["\n- ", ": ", ", "],
  ["\n\n", ": ", "; "],
  ["\n\n", ":\n", "\n"],
];
const SHORT_LOOKS = [
  ["; ", ": ", ", "],
  ["; ", " ", ", "],
  [" / ", ": ", ", "],
  [", ", ": ", ", "],
  [". ", ": ", ", "],
  [", ", " (", ", ", ")"],
  ["\n- ", " (", "; ", ")"],
];
const INDENTED = [
  ["\n", ":\n  - ", "\n  - "],
  ["\n\n", "\n\t", "\n\t"],
];

function people(looks: string[][], choices: Choices): Texts {
  const facts = choices.some(FACTS, FACTS.length);
  const lines = choices.some(PEOPLE, 1 + choices.below(4)).map((name) => [name, ...facts.splice(0, 3)]);
  // Names and first facts are left out, so no edit comes between a name and the sign behind it. A
  // single person still gives the two things that changed needs.
  const touched = lines.flatMap(([, , ...others]) => others);
  const [gap = "", colon = "", comma = "", end = ""] = choices.pick(looks);
  const isName = (thing = "") => PEOPLE.includes(thing);
  function write(list: string[]): string {
    // In the bracketed look a second name gets "), " before it, its first fact " (" and the later
    // ones ", ".
    const signs = list.map((thing, n) => (isName(thing) ? end + gap : isName(list[n - 1]) ? colon : comma));
    const text = list.map((thing, n) => signs[n] + thing).join("");
    // The first name has closing and separating signs before it too, which go; the last person's
    // closing sign is added.
    return text.replace(/^[),;/\s]+/, "") + end;
  }
  return changed(lines.flat(), touched, facts, choices, write);
}

const LINES = ["Wants a quote by Friday", "Hotel Mar was too loud", "Seestr. 5, Zürich"];
/** A line as it was, tidied, and with a number that somebody corrects. */
const TIDIED = [
  ["casa verde until 28 june", "Casa Verde until 28 June", "28", "29"],
  ["Boat, half a day: 120 €", "Boat, half a day: 120 EUR", "120", "135"],
  ["Advance 600 paid", "Advance of EUR 600 paid", "600", "650"],
  ["Lands 9:40", "Lands 9:40 at gate B", "9:40", "10:40"],
  ["uncle rui (82)", "Uncle Rui (82)", "82", "83"],
];

function tidied({ below, some, pick }: Choices): Texts {
  const [line = "", next = "", number = "", right = ""] = pick(TIDIED);
  const [lines, place, gap] = [some(LINES, below(4)), below(4), pick(["\n", ". "])];
  const write = (text: string) => lines.toSpliced(place, 0, text).join(gap);
  const versions = pick([
    [next, line.replace(number, right)],
    [line.replace(number, right), next],
  ]);
  // Advance 600 paid becomes Advance of EUR 600 paid on one side, Advance 650 paid on the other,
  // and Advance of EUR 650 paid with both.
  return [line, ...versions, next.replace(number, right)].map(write) as Texts;
}

/** The user writes below a list, while Sefa changes it. */
function belowList({ below, some, pick }: Choices): Texts {
  const items = some(TASKS, 3 + below(4)).map((task) => `- ${task}`);
  const place = 1 + below(items.length - 1);
  const [first, others] = [items.slice(0, place), items.slice(place)];
  // Each draft comes with the line below which the user's text is expected. With A, B, C split
  // after A, the fourth draft is B, C, ## Done, A, and the text belongs behind C. If the second
  // half is dropped, it belongs behind the last line kept.
  const [drafted, last] = pick([
    [[...first, "## On Sunday", ...others], others.at(-1)],
    [[...first, "The others can wait.", ...others], others.at(-1)],
    [["**By car**", ...first, "**By boat**", ...others], others.at(-1)],
    [[...others, "## Done", ...first], others.at(-1)],
    [items.toSorted(), items.toSorted().at(-1)],
    [first, first.at(-1)],
  ]) as [lines: string[], last: string];
  const written = pick([
    ["Bring flowers."],
    ["- Flowers"],
    ["Rooms:", "- 12", "- 14"],
    ["## Rooms", "- 12", "- 14"],
  ]);
  const both = drafted.toSpliced(drafted.indexOf(last) + 1, 0, ...written);
  const write = (lines: string[]) => ["## Trip", ...lines].join("\n\n");
  return [write(items), write(drafted), write([...items, ...written]), write(both)];
}

const joinNotes = (...texts: [string, string, string]) => joinedField(texts, true);

function joinPages(...texts: [string, string, string]): string {
  const [old, own, newer] = texts.map((body) => ({ body, document: null }));
  return old && own && newer ? joinedPage({ old, own, newer, source: null }).body : "";
}

/** Without blank lines, and without what stands before an item: the numbers of steps that both have added can be the same. */
const plain = (text: string) => text.replace(/(?:^|\n)\s*(?:[*-] |\d+\. )?/g, "\n").trim();

// What nobody would think of writing into a table of cases: each of these has once been broken by a mend of something else.
it.each([
  ["numbered steps", steps, joinNotes],
  ["steps and dates that keep their numbers", numberedLines, joinNotes],
  ["people and their facts", (choices: Choices) => people(LOOKS, choices), joinNotes],
  [
    "people on one line, and facts in brackets",
    (choices: Choices) => people(SHORT_LOOKS, choices),
    joinNotes,
  ],
  ["indented lists", (choices: Choices) => people(INDENTED, choices), joinNotes],
  ["tidied lines", tidied, joinNotes],
  ["a list and what stands below it", belowList, joinPages],
])("joins ordinary changes of %s", (_name, textsOf, join) => {
  // All five texts go through plain, so a join may differ in blank lines and list markers.
  const wrong = Array.from({ length: 300 }, (_, seed) => textsOf(choicesFrom(seed + 1)))
    .map(([was, own, newer, both]) => [was, own, newer, both, join(was, own, newer)].map(plain))
    .map(([was = "", own, newer, both, joined]) => ({ was, own, newer, both, joined }))
    .filter(({ both, joined }) => joined !== both)
    .sort((one, other) => one.was.length - other.was.length);
  // Without failures shortest is undefined, which toEqual treats like a missing key.
  expect({ wrong: wrong.length, shortest: wrong[0] }).toEqual({ wrong: 0 });
});
