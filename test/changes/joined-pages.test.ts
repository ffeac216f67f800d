import type { PageBlock, PageDocument } from "@shared/content/page-document";
import { blockText, flattenBlocks } from "@shared/content/reference-blocks";
import { markdownBlocks } from "@shared/markdown/markdown-blocks";
import { writtenDocument } from "@shared/markdown/written-document";
import { createPage } from "@test/support/content-store";
import { expect, it } from "vitest";
import { approvalOf, createReview } from "./review";

/**
 * What both changes make of a page: as it was, as Sefa writes it, as the user has left it, and with both. Where the user has
 * written a line anew, it says in braces what it was.
 */
const CASES: [name: string, old: string, own: string, newer: string, joined: string][] = [
  [
    "a sorted list, and a tick in it",
    "- [ ] Socks\n- [ ] Hats\n- [ ] Maps",
    "- [ ] Hats\n- [ ] Maps\n- [ ] Socks",
    "- [ ] Socks\n- [x] Hats\n- [ ] Maps",
    "* [x] Hats\n* [ ] Maps\n* [ ] Socks",
  ],
  [
    "a sorted list, and other words in it",
    "- Socks\n- Hats\n- Maps",
    "- Hats\n- Maps\n- Socks",
    "- Red socks {Socks}\n- Hats\n- Maps",
    "* Hats\n* Maps\n* Red socks",
  ],
  [
    "a shorter list, and other words in it",
    "- Socks\n- Hats\n- Maps",
    "- Hats\n- Maps",
    "- Socks\n- Red hats {Hats}\n- Maps",
    "* Red hats\n* Maps",
  ],
  [
    "bold times, and another time",
    "13:30 Lunch",
    "**13:30** Lunch",
    "13:00 Lunch {13:30 Lunch}",
    "**13:00** Lunch",
  ],
  [
    "boxes to tick, and other words",
    "- Socks\n- Hats",
    "- [ ] Socks\n- [ ] Hats",
    "- Socks\n- Red hats {Hats}",
    "* [ ] Socks\n* [ ] Red hats",
  ],
  [
    "steps, and other words",
    "- Fly\n- Rest",
    "1. Fly\n2. Rest",
    "- Fly\n- Rest well {Rest}",
    "1. Fly\n2. Rest well",
  ],
  [
    "an indented item",
    "- Socks\n- Hats\n- Maps",
    "- Socks\n- Hats\n- Old maps",
    "- Socks\n    - Hats\n- Maps",
    "* Socks\n  * Hats\n* Old maps",
  ],
  [
    "a table of the tasks, and a tick",
    "To do:\n\n- [ ] Book the ferry\n- [ ] Pay\n- [ ] Pack",
    "To do:\n\n| Task | By |\n| --- | --- |\n| Book the ferry | Ana |\n| Pay | Ben |\n| Pack | all |",
    "To do:\n\n- [ ] Book the ferry\n- [x] Pay\n- [ ] Pack",
    "To do:\n\n| Task           | By         |\n| -------------- | ---------- |\n| Book the ferry | Ana        |\n| Pay            | Ben        |\n| Pack           | all        |\n\n* [x] Pay",
  ],
  [
    "a time, and another place for it",
    "9:00 Bus\n\n10:00 Tea\n\n11:00 Boat",
    "9:30 Bus\n\n10:00 Tea\n\n11:00 Boat",
    "10:00 Tea\n\n11:00 Boat\n\n9:00 Bus",
    "10:00 Tea\n\n11:00 Boat\n\n9:30 Bus",
  ],
  [
    "steps with text between them",
    "1. Fly\n\nSlowly.\n\n2. Rest\n\nBy the sea.\n\n3. Swim",
    "1. Fly\n\nSlowly.\n\n2. Rest\n\nBy the old sea.\n\n3. Swim",
    "1. Fly\n\nSlowly.\n\n2. Sleep {Rest}\n\nBy the sea.\n\n3. Swim",
    "1. Fly\n\nSlowly.\n\n2. Sleep\n\nBy the old sea.\n\n3. Swim",
  ],
  [
    "a moved section, and a first line below its heading",
    "## Dough\n\n- Flour\n- Water\n\n## Sauce\n\n- Oil",
    "## Sauce\n\n- Oil\n\n## Dough\n\n- Flour\n- Water",
    "## Dough\n\nFor the dough:\n\n- Flour\n- Water\n\n## Sauce\n\n- Oil",
    "## Sauce\n\n* Oil\n\n## Dough\n\nFor the dough:\n\n* Flour\n* Water",
  ],
  [
    "a line above one with a colon",
    "Bring these:\n\n- Hats",
    "Pay first:\n\nBring these:\n\n- Hats",
    "Bring these: or not {Bring these:}\n\n- Hats",
    "Pay first:\n\nBring these: or not\n\n* Hats",
  ],
  [
    "another word, and a bold time behind it",
    "Ferry-boat: 9.30 from Horta",
    "Taxi: 9.30 from Horta",
    "Ferry-boat: **9.30** from Horta",
    "Taxi: **9.30** from Horta",
  ],
  [
    "a row that is longer than its head",
    "| To | At |\n| --- | --- |\n| Faro | 9 | late |\n| Pico | 10 |",
    "| To | At |\n| --- | --- |\n| Faro | 9 | late |\n| Pico | 11 |",
    "| To | At |\n| --- | --- |\n| Old Faro | 9 | late |\n| Pico | 10 |",
    "| To         | At         |            |\n| ---------- | ---------- | ---------- |\n| Old Faro   | 9          | late       |\n| Pico       | 11         |            |",
  ],
  [
    "a day before the last, and one behind it",
    "## Day 1\n\nBoat\n\n## Day 2\n\nTea\n\n## Day 3\n\nHome",
    "## Day 1\n\nBoat\n\n## Day 2\n\nTea\n\n## Day 3\n\nCastle\n\n## Day 4\n\nHome",
    "## Day 1\n\nBoat\n\n## Day 2\n\nTea\n\n## Day 3\n\nHome\n\n## Day 4\n\nRest",
    "## Day 1\n\nBoat\n\n## Day 2\n\nTea\n\n## Day 3\n\nCastle\n\n## Day 4\n\nHome\n\n## Day 4\n\nRest",
  ],
  ["two words of one sentence", "Bus at 9", "Bus at 10", "Ferry at 9 {Bus at 9}", "Ferry at 9\n\nBus at 10"],
  [
    "two sentences of one line",
    "Bus at 9. Bring water.",
    "Bus at 10. Bring water.",
    "Bus at 9. Bring tea. {Bus at 9. Bring water.}",
    "Bus at 10. Bring tea.",
  ],
  [
    "a bold word, and more words",
    "Lunch by the sea",
    "**Lunch** by the sea",
    "Lunch by the sea at one {Lunch by the sea}",
    "**Lunch** by the sea at one",
  ],
  [
    "the same new line",
    "- Socks\n- Hats",
    "- Socks\n- Hats\n- Maps\n- Ties",
    "- Socks\n- Hats\n- Maps",
    "* Socks\n* Hats\n* Maps\n* Ties",
  ],
  [
    "an item, above what follows the list",
    "- Socks\n- Hats\n\n## End",
    "- Socks\n- Hats\n- Maps\n\n## End",
    "- Socks\n- Hats\n\nThat is all.\n\n## End",
    "* Socks\n* Hats\n* Maps\n\nThat is all.\n\n## End",
  ],
  [
    "a section that is gone, and a new line in it",
    "## Mon\n\nBoat\n\n## Tue\n\nTea",
    "## Mon\n\nBoat",
    "## Mon\n\nBoat\n\n## Tue\n\nTea\n\nRest",
    "## Mon\n\nBoat\n\n## Tue\n\nRest",
  ],
  [
    "an item that is gone, and a new one below it",
    "- Boat\n- Tea\n- Home",
    "- Boat\n- Home",
    "- Boat\n- Tea\n    - green\n- Home",
    "* Boat\n* Tea\n  * green\n* Home",
  ],
  [
    "a line that is gone, and was changed",
    "Boat\n\nTea\n\nHome",
    "Boat\n\nHome",
    "Boat\n\nGreen tea {Tea}\n\nHome",
    "Boat\n\nGreen tea\n\nHome",
  ],
  [
    "two rows, and two cells",
    "| To | At |\n| --- | --- |\n| Faro | 9 |\n| Pico | 10 |",
    "| To | At |\n| --- | --- |\n| Faro | 8 |\n| Pico | 10 |\n| Horta | 11 |",
    "| To | At |\n| --- | --- |\n| Old Faro | 9 |\n| Pico | 10 |\n| Lagos | 12 |",
    "| To         | At         |\n| ---------- | ---------- |\n| Old Faro   | 8          |\n| Pico       | 10         |\n| Lagos      | 12         |\n| Horta      | 11         |",
  ],
  [
    "a split line",
    "Bus at 9. Then a boat.",
    "Bus at 10. Then a boat.",
    "Bus at 9. {Bus at 9. Then a boat.}\n\nThen a boat.",
    "Bus at 10.\n\nThen a boat.",
  ],
  [
    "two lines that were made one",
    "Bus at 9.\n\nThen a boat.",
    "Bus at 9.\n\nThen a ferry.",
    "Bus at 9. Then a boat. {Bus at 9.}",
    "Bus at 9. Then a ferry.",
  ],
  [
    "another task, and a tick for the old one",
    "- [ ] Book the ferry\n- [ ] Maps",
    "- [ ] Book a flight\n- [ ] Maps",
    "- [x] Book the ferry\n- [ ] Maps",
    "* [x] Book the ferry\n* [ ] Book a flight\n* [ ] Maps",
  ],
  [
    "a longer task, and its tick",
    "- [ ] Offer",
    "- [ ] Offer by Friday",
    "- [x] Offer",
    "* [x] Offer by Friday",
  ],
  [
    "a section behind a line that is gone",
    "- Socks\n- Hats",
    "- Socks",
    "- Socks\n- Hats\n\n## Papers\n\n- Visa",
    "* Socks\n\n## Papers\n\n* Visa",
  ],
  [
    "two groups, each below a name",
    "Intro\n\n- Socks\n- Hats\n- Visa",
    "Intro\n\n- Clothes\n    - Socks\n    - Hats\n- Papers\n    - Visa",
    "Intro text {Intro}\n\n- Socks\n- Hats\n- Ties\n- Visa",
    "Intro text\n\n* Clothes\n  * Socks\n  * Hats\n  * Ties\n* Papers\n  * Visa",
  ],
  [
    "new weeks, and a line in a day",
    "## Mon\n\nBoat\n\n## Tue\n\nTea",
    "## Week 1\n\n### Mon\n\nBoat\n\n## Week 2\n\n### Tue\n\nTea",
    "## Mon\n\nBoat\n\nSwim\n\n## Tue\n\nTea",
    "## Week 1\n\n### Mon\n\nBoat\n\nSwim\n\n## Week 2\n\n### Tue\n\nTea",
  ],
  [
    "a title at the top of new groups",
    "- Socks\n- Visa",
    "## Clothes\n\n- Socks\n\n## Papers\n\n- Visa",
    "# Packing\n\n- Socks\n- Visa",
    "# Packing\n\n## Clothes\n\n* Socks\n\n## Papers\n\n* Visa",
  ],
  [
    "the same groups by both",
    "- Socks\n- Visa\n- Hats\n- Tickets",
    "## Clothes\n\n- Socks\n- Hats\n\n## Papers\n\n- Visa\n- Tickets",
    "## Clothes\n\n- Socks\n- Hats\n\n## Papers\n\n- Visa\n- Tickets",
    "## Clothes\n\n* Socks\n* Hats\n\n## Papers\n\n* Visa\n* Tickets",
  ],
  [
    "a new item of a list of which Sefa has moved one",
    "To do:\n\n- Visa\n- Flight\n- Hotel",
    "To do:\n\n- Visa\n- Hotel\n\nDone:\n\n- Flight",
    "To do:\n\n- Visa\n- Flight\n- Hotel\n- Guide",
    "To do:\n\n* Visa\n* Hotel\n* Guide\n\nDone:\n\n* Flight",
  ],
  [
    "a sorted list, and a new last item",
    "- Tom\n- Ana\n- Leo\n\nMore next week.",
    "- Ana\n- Eva\n- Leo\n- Tom\n\nMore next week.",
    "- Tom\n- Ana\n- Leo\n- Kim\n\nMore next week.",
    "* Ana\n* Eva\n* Leo\n* Tom\n* Kim\n\nMore next week.",
  ],
  [
    "a new list below one of which Sefa has moved an item",
    "Coming:\n\n- Ana\n- Ben\n- Leo",
    "Coming:\n\n- Ana\n- Leo\n\nCancelled:\n\n- Ben",
    "Coming:\n\n- Ana\n- Ben\n- Leo\n\nRooms:\n\n- 12\n- 14",
    "Coming:\n\n* Ana\n* Leo\n\nRooms:\n\n* 12\n* 14\n\nCancelled:\n\n* Ben",
  ],
  [
    "one cell that both have filled",
    "| Day | What |\n| --- | --- |\n| Mon |  |",
    "| Day | What |\n| --- | --- |\n| Mon | Boat |",
    "| Day | What |\n| --- | --- |\n| Mon | Swim |",
    "| Day        | What       |\n| ---------- | ---------- |\n| Mon        | Swim       |\n| Mon        | Boat       |",
  ],
  ["a corrected task, and its tick", "- [ ] Cal Ben", "- [ ] Call Ben", "- [x] Cal Ben", "* [x] Call Ben"],
  [
    "a corrected word, and another time",
    "We flie to Faro at 9.",
    "We fly to Faro at 9.",
    "We flie to Faro at 10. {We flie to Faro at 9.}",
    "We fly to Faro at 10.",
  ],
  [
    "a full stop, and more words",
    "- Bring water",
    "- Bring water.",
    "- Bring water and milk {Bring water}",
    "* Bring water and milk.",
  ],
  [
    "a line that was torn before the other change",
    "Bus at 9. Then a boat. Rest.",
    "Bus at 9. Then a fast boat. Rest.",
    "Bus at 9. {Bus at 9. Then a boat. Rest.}\n\nThen a boat.\n\nRest.",
    "Bus at 9.\n\nThen a fast boat.\n\nRest.",
  ],
  [
    "two who go on with one enumeration",
    "Guests: Ana, Ben",
    "Guests: Ana, Ben, Cy",
    "Guests: Ana, Ben, Dan {Guests: Ana, Ben}",
    "Guests: Ana, Ben, Dan, Cy",
  ],
  [
    "a label that both have filled in",
    "Name:\n\nTown:",
    "Name: Ana\n\nTown: Faro",
    "Name: Ana Silva {Name:}\n\nTown:",
    "Name: Ana Silva\n\nTown: Faro",
  ],
  [
    "a sentence that is gone, and was changed",
    "We fly. It is late. Bring tea.",
    "We fly. It is very late. Bring tea.",
    "We fly. Bring tea. {We fly. It is late. Bring tea.}",
    "We fly. It is very late. Bring tea.",
  ],
  [
    "a step above, and a text between the others",
    "1. Fly\n2. Rest\n3. Swim",
    "1. Fly\n\nSlowly.\n\n2. Rest\n3. Swim",
    "1. Pack\n2. Fly\n3. Rest\n4. Swim",
    "1. Pack\n2. Fly\n\nSlowly.\n\n3. Rest\n4. Swim",
  ],
  [
    "a line above a list, and its new first item",
    "Pack:\n\n- Socks",
    "Pack:\n\n- Hats\n- Socks",
    "Pack:\n\nFor Faro:\n\n- Socks",
    "Pack:\n\nFor Faro:\n\n* Hats\n* Socks",
  ],
  [
    "a moved day, and a line dragged out of it",
    "## Mon\n\nBus\n\nTea\n\n## Tue\n\nLunch\n\n## Wed\n\nRest",
    "## Tue\n\nLunch\n\n## Wed\n\nRest\n\n## Mon\n\nBus\n\nTea",
    "## Mon\n\nTea\n\n## Tue\n\nLunch\n\nBus\n\n## Wed\n\nRest",
    "## Tue\n\nLunch\n\nBus\n\n## Wed\n\nRest\n\n## Mon\n\nTea",
  ],
  [
    "a line that has got the place of a deleted one",
    "9:00 Bus\n\n10:00 Tea\n\n11:00 Boat",
    "9:00 Bus\n\n10:00 Tea\n\n11:30 Boat",
    "9:00 Bus\n\n11:00 Boat {10:00 Tea}",
    "9:00 Bus\n\n11:30 Boat",
  ],
  [
    "a section in which a line has become a heading",
    "## Fam\n\nOne\n\n## Ver\n\nCode\n\nNotes:\n\n- first\n- second\n- third",
    "## Fam\n\nOne\n\n## Ver\n\nCode\n\n### Notes:\n\n- first\n- second\n- third",
    "## Ver\n\nCode\n\nNotes:\n\n- first\n- second\n- third\n\n## Fam\n\nOne",
    "## Ver\n\nCode\n\n### Notes:\n\n* first\n* second\n* third\n\n## Fam\n\nOne",
  ],
  [
    "a line that both have shortened",
    "We take the very old slow train to Faro.",
    "We take the old slow train to Faro.",
    "We take the train to Faro. {We take the very old slow train to Faro.}",
    "We take the train to Faro.",
  ],
  [
    "boxes to tick, and an item that is gone",
    "- Socks\n- Hats\n- Maps",
    "- [ ] Socks\n- [ ] Hats\n- [ ] Maps",
    "- Socks\n- Maps",
    "* [ ] Socks\n* [ ] Maps",
  ],
  [
    "a list below a line that gets groups, and a tick",
    "Bring these\n\n- [ ] Visa\n- [ ] Hat\n- [ ] Tickets",
    "Bring these\n\n**Papers**\n\n- [ ] Visa\n- [ ] Tickets\n\n**Sun**\n\n- [ ] Hat",
    "Bring these\n\n- [x] Visa\n- [ ] Hat\n- [ ] Tickets",
    "Bring these\n\n**Papers**\n\n* [x] Visa\n* [ ] Tickets\n\n**Sun**\n\n* [ ] Hat",
  ],
  [
    "a table of the tasks, and a new one",
    "To do:\n\n- [ ] Book the ferry\n- [ ] Pay",
    "To do:\n\n| Task | By |\n| --- | --- |\n| Book the ferry | Ana |\n| Pay | Ben |",
    "To do:\n\n- [ ] Book the ferry\n- [ ] Pay\n- [ ] Pack",
    "To do:\n\n| Task           | By         |\n| -------------- | ---------- |\n| Book the ferry | Ana        |\n| Pay            | Ben        |\n\n* [ ] Pack",
  ],
  [
    "a sorted list, and a line below it",
    "- Shorts\n- Tickets\n- Rope",
    "- Rope\n- Shorts\n- Tickets",
    "- Shorts\n- Tickets\n- Rope\n\nCall Ana.",
    "* Rope\n* Shorts\n* Tickets\n\nCall Ana.",
  ],
  [
    "a list that gets groups, and a new item with a title below it",
    "- Book\n- Lamp\n- Tickets",
    "## Papers\n\n- Book\n- Tickets\n\n## Power\n\n- Lamp",
    "- Book\n- Lamp\n- Tickets\n- Visa\n\nCalls:\n\n- Ana",
    "## Papers\n\n* Book\n* Tickets\n* Visa\n\n## Power\n\n* Lamp\n\nCalls:\n\n* Ana",
  ],
  [
    "a new list for what is done, and a line below the other one",
    "- [ ] Ferry\n- [ ] Pay\n- [ ] Pack",
    "- [ ] Ferry\n- [ ] Pack\n\n## Done\n\n- [x] Pay",
    "- [ ] Ferry\n- [ ] Pay\n- [ ] Pack\n\nCall Ana.",
    "* [ ] Ferry\n* [ ] Pack\n\nCall Ana.\n\n## Done\n\n* [x] Pay",
  ],
  [
    "a new list for most of what is done, and a line below the other one",
    "Bag\n\n- [ ] Socks\n- [ ] Maps\n    - of Faro\n- [ ] Hats\n- [ ] Tent",
    "Bag\n\n- [ ] Maps\n    - of Faro\n\nPacked\n\n- [x] Socks\n- [x] Hats\n- [x] Tent",
    "Bag\n\n- [ ] Socks\n- [ ] Maps\n    - of Faro\n- [ ] Hats\n- [ ] Tent\n\nAsk Eva for hers.",
    "Bag\n\n* [ ] Maps\n  * of Faro\n\nAsk Eva for hers.\n\nPacked\n\n* [x] Socks\n* [x] Hats\n* [x] Tent",
  ],
  [
    "one sorted list of two, and a line between them",
    "- Socks\n- Maps\n\nBox:\n\n- Hats\n- Tent",
    "- Hats\n- Maps\n- Socks\n- Tent",
    "- Socks\n- Maps\n\nAsk Eva for hers.\n\nBox:\n\n- Hats\n- Tent",
    "* Hats\n* Maps\n* Socks\n* Tent\n\nAsk Eva for hers.",
  ],
  [
    "an item for another list, and a line below it",
    "## Bag\n\n- Hat\n- Pen\n\n## Desk\n\n- Lamp",
    "## Bag\n\n- Hat\n\n## Desk\n\n- Lamp\n- Pen",
    "## Bag\n\n- Hat\n- Pen\n\nThat is all.\n\n## Desk\n\n- Lamp",
    "## Bag\n\n* Hat\n\nThat is all.\n\n## Desk\n\n* Lamp\n* Pen",
  ],
  [
    "a sorted list, and a line within it",
    "- Water\n- Salt\n- Rope\n- Tea",
    "- Rope\n- Salt\n- Tea\n- Water",
    "- Water\n\nTwo litres.\n\n- Salt\n- Rope\n- Tea",
    "* Rope\n* Salt\n* Tea\n* Water\n\nTwo litres.",
  ],
  [
    "a title",
    "# Three days in Faro",
    "# Four days in Faro",
    "# Three days in Faro, by train {Three days in Faro}",
    "# Four days in Faro, by train",
  ],
];

/** With the ids that the editor gives: a line keeps its own, whatever becomes of it. */
function pageOf(text: string, old: PageDocument = []) {
  const ids = new Map(
    flattenBlocks(old).map((block) => [block.type === "table" ? "table" : blockText(block), block.id]),
  );
  let count = 0;
  const known = (blocks: PageBlock[]): PageBlock[] =>
    blocks.map((block) => {
      const words = blockText(block);
      const [mark = "", was = words] = / \{(.*)\}$/.exec(words) ?? [];
      const key = block.type === "table" ? "table" : was;
      const id = ids.get(key) ?? `${old.length > 0 ? "new" : "old"}-${count++}`;
      ids.delete(key);
      const own = JSON.parse(JSON.stringify({ ...block, id }).replace(mark, ""));
      return { ...own, children: known(block.children) };
    });
  const document = known(markdownBlocks(text, " "));
  return { document, body: writtenDocument(document) };
}

it.each([
  ["", true],
  [" that nobody had opened before", false],
])("joins what two have changed on a page%s", async (_, hasBlocks) => {
  const { changes, draft, refresh, content } = await createReview();
  const pages = CASES.map(([, old], n) => ({ id: `page-${n}`, ...pageOf(old) }));
  for (const { id, document, body } of pages)
    content.run(createPage(id, { body, document: hasBlocks ? document : null }));
  const update = { kind: "page", action: "update" } as const;
  const updates = CASES.map(([, , body], n) => ({ ...update, id: `${n}`, pageId: `page-${n}`, body }));
  const drafted = await draft(updates.slice(0, 30), updates.slice(30));
  for (const [n, { id, document }] of pages.entries()) {
    const { title, blocks, revision } = content.page(id);
    const writing = pageOf(CASES[n]?.[3] ?? "", document);
    content.run({ type: "save-page", id, expectedRevision: revision, title, blocks, ...writing });
  }
  await changes.apply("ws", approvalOf(await refresh(await refresh(drafted))));
  const joined = CASES.map(([name], n) => [name, content.page(`page-${n}`).body]);
  expect(joined).toEqual(CASES.map(([name, , , , body]) => [name, `${body}\n`]));
  const joinedBlocks = pages.flatMap(({ id }) => flattenBlocks(content.page(id).document ?? []));
  expect(joinedBlocks.filter(({ type, props }) => type === "heading" && !("level" in props))).toEqual([]);
});
