import type { ProposedChange } from "@shared/changes/change-proposals";
import type { PageDocument } from "@shared/content/page-document";
import { createPage } from "@test/support/content-store";
import { expect, it } from "vitest";
import { approvalOf, createReview, newClient } from "./review";

/** Each word is a paragraph. */
const textOf = (paragraphs: string) => paragraphs.replaceAll(" ", "\n\n").replaceAll("##", "## ");

it.each([
  ["a paragraph that was added", "a b", "a b2", "a b c", "a b2 c"],
  ["one that was changed beside the draft's own", "a b", "a b2", "a2 b", "a2 b2"],
  ["both versions of one that both have changed", "a b c", "a b2 c", "a b3 c", "a b3 b2 c"],
  ["the place of a paragraph before one that was changed", "a b", "a c b", "a b2", "a c b2"],
  [
    "a line below the day that was moved, and the name of another one",
    "##Mon Lunch ##Tue Boat ##Wed Rest",
    "##Mon Lunch Wine ##Tue Boat ##Wed,Faro Rest",
    "##Tue Boat ##Mon Lunch ##Wed Rest",
    "##Tue Boat ##Mon Lunch Wine ##Wed,Faro Rest",
  ],
  [
    "a line behind the one that it followed, though a heading was moved alone",
    "##Mon Taxi ##Tue Boat",
    "##Tue ##Mon Taxi Boat",
    "##Mon Taxi ##Tue Boat Rest",
    "##Tue ##Mon Taxi Boat Rest",
  ],
  [
    "a line below the day that got another number",
    "##Day2 Boat ##Day3 Home",
    "##Day2 Boat,nine ##Day3 Home",
    "##Day2 Rest ##Day3 Boat ##Day4 Home",
    "##Day2 Rest ##Day3 Boat,nine ##Day4 Home",
  ],
  ["what was taken out and moved as it is", "a b c d", "a b c2 d", "d b c", "d b c2"],
  ["lines that the editor writes another way", "-a -b 3.d", "-a -b2 3.d", "*a *b c 4.d", "*a *b2 c 4.d"],
  ["the order where paragraphs are alike", "a m b m c", "a m b m c2", "d m a m b m c", "d m a m b m c2"],
])("keeps, in a page that is drafted anew, %s", async (_name, old, drafted, written, result) => {
  const { changes, draft, refresh, content } = await createReview();
  content.run(createPage("p", { body: textOf(old) }));
  const first = await draft([
    { kind: "page", id: "1", action: "update", pageId: "p", body: textOf(drafted) },
  ]);
  const { title, blocks, revision } = content.page("p");
  const body = textOf(written);
  content.run({ type: "save-page", id: "p", expectedRevision: revision, title, blocks, body });
  const again = await refresh(await changes.apply("ws", approvalOf(first)));
  const { id } = await refresh(again);
  await changes.apply("ws", approvalOf(await changes.read("ws", id)));
  expect(content.page("p").body).toBe(`${textOf(result)}\n`);
  await changes.apply("ws", approvalOf(await changes.revert("ws", id)));
  expect(content.page("p").body).toBe(body);
});

it.each([
  [
    "notes",
    "Likes trains.",
    "Likes trains. No nuts.",
    "Likes trains.\nHas a dog.",
    "Likes trains. No nuts.\nHas a dog.",
  ],
  ["interests", "Trains.", "Trains. Boats.", "Trains and hikes", "Trains and hikes. Boats"],
  ["interests", "喜欢火车。", "喜欢火车。不吃坚果。", "喜欢火车和船。", "喜欢火车和船。不吃坚果。"],
  ["notes", "Allergic.", "Allergic to nuts.", "Not allergic.", "Not allergic.\nAllergic to nuts."],
  ["notes", "", "No nuts.", "Has a dog.", "Has a dog.\n\nNo nuts."],
  ["notes", "Likes trains.", "Likes boats.", "Likes trains. Has a dog.", "Likes boats. Has a dog."],
  ["notes", "", "Has a dog. No nuts.", "Has a dog.", "Has a dog. No nuts."],
  [
    "notes",
    "Is 40. Has a dog. Ill.",
    "Is 41. Has a dog. Ill.",
    "Has a dog, Bo. Ill.",
    "Has a dog, Bo. Ill.\nIs 41. Has a dog. Ill.",
  ],
  [
    "notes",
    "Allergic to nuts.\nLikes trains. Has a dog.",
    "Allergic to nuts.\nLikes boats. Has two dogs.",
    "Is 40. Allergic to nuts and eggs.\nLikes trains. Has a cat.",
    "Is 40. Allergic to nuts and eggs.\nLikes trains. Has a cat.\nLikes boats. Has two dogs.",
  ],
  ["interests", "Ben, Ana", "Ben (8), Ana", "Ben, Ana, Tom", "Ben (8), Ana, Tom"],
  ["interests", "Ben, Ana", "Ben, Tom, Ana", "Ana", "Tom, Ana"],
  ["interests", "food", "food, art", "local wine, good food", "local wine, good food, art"],
  ["notes", "Vegan", "Vegan, no nuts", "Vegan, has a dog", "Vegan, has a dog, no nuts"],
  ["notes", "Rua A, 12, Horta", "Rua B, 5, Horta", "Rua C, 12, Faro", "Rua C, 12, Faro\nRua B, 5, Horta"],
  ["notes", "Sees Dr. Lee.", "Sees Dr. Lee soon.", "Sees Doctor Lee. Vegan.", "Sees Doctor Lee soon. Vegan."],
  [
    "notes",
    "Call 123. Ask for Ben.",
    "Call 124. Ask for Ben.",
    "Call 123 and ask for Ben.",
    "Call 124 and ask for Ben.",
  ],
  [
    "notes",
    "Vegan, by the window",
    "Vegan, by the aisle",
    "Vegan, no nuts, at a window",
    "Vegan, no nuts, at a aisle",
  ],
  [
    "notes",
    "Vegan. Is 40.",
    "Vegan.\nHas a dog. Is 40.",
    "Vegan, no nuts. Is 41.",
    "Vegan, no nuts.\nHas a dog. Is 41.",
  ],
  ["email", "a@trip.example", "a@trip.example.org", "b@trip.example", "a@trip.example.org"],
])("drafts the rest with a record's %s that was %j", async (key, old, drafted, written, result) => {
  const { changes, draft, service, row } = await createReview();
  const reference = service.reference("client", "client-rivera");
  const write = (value: string, phone: string) =>
    service.record("client", "client-rivera", { [key]: value, phone });
  await write(old, "1");
  const values = { [key]: drafted, phone: "1" };
  const update: ProposedChange = { kind: "record", id: "1", action: "update", reference, values };
  const first = await draft([update]);
  await write(written, "2");
  const { id, revision } = await changes.apply("ws", approvalOf(first));
  await changes.apply("ws", approvalOf(await changes.remaining("ws", { id, revision })));
  expect((await row(reference))?.values).toMatchObject({ [key]: result, phone: "2" });
});

it("drafts anew what also makes a page and a client", async () => {
  const { changes, draft, refresh, content } = await createReview();
  content.run(createPage("p", { body: "a" }));
  const first = await draft([
    newClient("client", "Moreau"),
    { kind: "page", id: "new", action: "create", title: "New" },
    { kind: "page", id: "1", action: "update", pageId: "p", body: "a2" },
  ]);
  const { title, blocks, revision } = content.page("p");
  content.run({ type: "save-page", id: "p", expectedRevision: revision, title, blocks, body: "a\n\nb" });
  const again = await refresh(await changes.apply("ws", approvalOf(first)));
  expect(await changes.apply("ws", approvalOf(again))).toMatchObject({ status: "applied" });
  expect(content.page("p").body).toBe("a2\n\nb\n");
});

it("brings a line back below its day, though the user has added another one", async () => {
  const { changes, draft, refresh, content } = await createReview();
  const pageOf = (...lines: string[]) => ({
    body: `${lines.join("\n\n")}\n`,
    document: lines.map((line) => ({
      id: line.replace(/\W/g, ""),
      type: line.startsWith("#") ? "heading" : "paragraph",
      props: line.startsWith("#") ? { level: 2 } : {},
      content: [{ type: "text", text: line.replace("## ", ""), styles: {} }],
      children: [],
    })) as PageDocument,
  });
  const save = (...lines: string[]) => {
    const { title, blocks, revision } = content.page("p");
    content.run({
      type: "save-page",
      id: "p",
      expectedRevision: revision,
      title,
      blocks,
      ...pageOf(...lines),
    });
  };
  content.run(createPage("p", pageOf("## Mon", "Boat", "## Tue", "Lunch", "Swim")));
  const { body } = pageOf("## Mon", "Boat", "## Tue", "Lunch");
  const { id } = await draft([{ kind: "page", id: "1", action: "update", pageId: "p", body }]);
  await changes.apply("ws", approvalOf(await changes.read("ws", id)));
  const undo = await changes.revert("ws", id);
  save("## Mon", "Boat", "## Tue", "Lunch", "## Wed", "Rest");
  const again = await refresh(await changes.apply("ws", approvalOf(undo)));
  await changes.apply("ws", approvalOf(again));
  const whole = pageOf("## Mon", "Boat", "## Tue", "Lunch", "Swim", "## Wed", "Rest");
  expect(content.page("p")).toMatchObject(whole);
});

/** As it was, as it is drafted, as the user has left it, and with both. */
const JOINED = [
  ["* Socks", "- Socks\n- Hats\n- Gloves", "* Socks\n* Hats", "* Socks\n* Hats\n* Gloves"],
  ["- a\n    - b", "- a\n    - b\n    - c", "* a2\n  * b", "* a2\n  * b\n  * c"],
  [
    "8. Fly\n9. Rest\n   * Swim\n10. Tour",
    "8. Fly\n9. Rest\n   * Swim\n   * Read\n10. Tour\n11. Home",
    "8. Fly\n9. Eat\n10. Rest\n    * Swim\n11. Tour",
    "8. Fly\n9. Eat\n10. Rest\n    * Swim\n    * Read\n11. Tour\n12. Home",
  ],
  [
    "15. März: Ankunft\n18. März: Abreise",
    "15. März: Ankunft\n16. März: Ruhe\n18. März: Abreise",
    "15. März: Flug\n18. März: Abreise",
    "15. März: Flug\n\n16. März: Ruhe\n\n18. März: Abreise",
  ],
  ["1. Fly\n\n\n\n1. Hat", "1. Fly\n\n\n\n1. Hat\n2. Map", "1. Go\n\n\n\n1. Hat", "1. Go\n2. Hat\n3. Map"],
  [
    "Ana\\\nHorta\\\nPhone: 1",
    "Ana\\\nHorta\\\nPhone: 2",
    "Ana Silva\\\nHorta\\\nPhone: 1",
    "Ana Silva\\\nHorta\\\nPhone: 2",
  ],
  ["```\na\nb\n```", "```\na2\nb\n```", "```\na\nb\nc\n```", "```text\na2\nb\nc\n```"],
  [
    "Rua A 5\\\n9900 Horta\\\nPortugal",
    "Rua B 5\\\n9900 Horta\\\nPortugal",
    "Rua A 5\\\n9901 Horta\\\nPortugal",
    "Rua B 5\\\n9901 Horta\\\nPortugal",
  ],
  [
    "Bus 9:00\\\nTea 15:00\\\nBoat 11:00",
    "Bus 9:00\\\nBoat 11:00\\\nTea 15:00, paid",
    "Bus 9:00\\\nTea 15:00\\\nBoat 11:00 from Lagos\\\nTaxi",
    "Bus 9:00\\\nBoat 11:00 from Lagos\\\nTea 15:00, paid\\\nTaxi",
  ],
  [
    "| To |\n| --- |\n| Faro<br>Pico |",
    "| To |\n| --- |\n| Pico<br>Faro |",
    "| To |\n| --- |\n| Faro at 9<br>Pico |",
    "| To                |\n| ----------------- |\n| Pico<br>Faro at 9 |",
  ],
  ["It was\nwrapped.", "It was\nwrapped. Once.", "It was wrapped.", "It was wrapped. Once."],
  [
    "```\na\n\nb\n```",
    "```\na\n\nb\nc\n```",
    "```text\na\n\nb\n```\n\nNew.",
    "```text\na\n\nb\nc\n```\n\nNew.",
  ],
  [
    "| Night |\n| --- |\n| 1 |",
    "| Night |\n| --- |\n| 1 |\n| 2 |",
    "| Night |\n| ----- |\n| 1     |\n| 3     |",
    "| Night      |\n| ---------- |\n| 1          |\n| 3          |\n| 2          |",
  ],
  [
    "| To | Price |\n| --- | --- |\n| Ferry | 20 |",
    "| To | Price | At |\n| --- | --- | --- |\n| Ferry | 22 | 9 |",
    "| By | Price |\n| --- | ----- |\n| Night ferry | 20 |",
    "| By          | Price      | At         |\n| ----------- | ---------- | ---------- |\n| Night ferry | 22         | 9          |",
  ],
  [
    "Ask Ana (oru-content://zol/a).\n\nEnd",
    "Ask Ana.\n\nThe end",
    "Ask Ana (oru-content://zol/a) now.\n\nEnd",
    "Ask Ana now.\n\nThe end",
  ],
  [
    "- [ ] Book the ferry\n- [ ] Maps",
    "- [ ] Book a flight\n- [ ] Maps",
    "- [x] Book the ferry\n- [ ] Maps",
    "* [x] Book the ferry\n* [ ] Book a flight\n* [ ] Maps",
  ],
  [
    "| To | At |\n| --- | --- |\n| Faro | ----- |",
    "| To | At |\n| --- | --- |\n| Old Faro | ----- |",
    "| To | At |\n| --- | --- |\n| Faro | ----- 9 |",
    "| To         | At         |\n| ---------- | ---------- |\n| Old Faro   | ----- 9    |",
  ],
  ["* [ ] Offer", "- [ ] Offer by Friday", "* [x] Offer", "* [x] Offer by Friday"],
  ["* Hat\n* Map", "- Red\n- Hat\n- Map", "* Hat\n* Map\n* Red", "* Hat\n* Map\n* Red"],
  [
    "Bring:\n\n* Socks\n* Hats",
    "Nimm mit:\n\n- Socken\n- Hüte",
    "Bring:\n\n* Socks\n* Red\n* Hats",
    "Nimm mit:\n\n* Socken\n* Red\n* Hüte",
  ],
  [
    "1. Fly\n2. Rest\n\nBye.",
    "1. Fly\n2. Rest\n\nBye!",
    "1. Fly\n\nSlowly.\n\n2. Rest\n\nBye.",
    "1. Fly\n\nSlowly.\n\n2. Rest\n\nBye!",
  ],
  [
    "1. Fly\n\nThen:\n\n1. Rest\n2. Swim",
    "1. Fly\n\nThen:\n\n1. Rest\n2. Swim far",
    "1. Fly\n\nThen:\n\n1. Swim",
    "1. Fly\n\nThen:\n\n1. Swim far",
  ],
  [
    "### Mon\n\nLunch",
    "### Mon\n\nLunch\n\nRest",
    "### Mon\n\nLunch\n\n### Tue\n\nBoat",
    "### Mon\n\nLunch\n\nRest\n\n### Tue\n\nBoat",
  ],
  [
    "### Mon\n\n### Tue",
    "### Mon\n\n### Tue\n\nRest",
    "### Mon\n\nRest\n\n### Tue",
    "### Mon\n\nRest\n\n### Tue\n\nRest",
  ],
  [
    "### Mon\n\n1. Lunch\n\n### Tue",
    "### Mon\n\n1. Lunch\n2. Rest\n\n### Tue",
    "### Mon\n\n### Wed\n\n1. Swim\n\n### Tue",
    "### Mon\n\n1. Rest\n\n### Wed\n\n1. Swim\n\n### Tue",
  ],
  [
    "### Mon\n\nLunch",
    "### Mon\n\nLunch\n\nRest",
    "### Sun\n\nRest\n\n### Mon\n\nLunch\n\n### Tue\n\nRest\n\nLunch",
    "### Sun\n\nRest\n\n### Mon\n\nLunch\n\nRest\n\n### Tue\n\nRest\n\nLunch",
  ],
  [
    "### Mon\n\n- Boat\n- Lunch",
    "### Mon\n\n- Boat\n- Lunch at 1",
    "### Mon\n\n* Swim\n* Lunch\n\n### Tue\n\n* Lunch",
    "### Mon\n\n* Swim\n* Lunch at 1\n\n### Tue\n\n* Lunch",
  ],
  [
    "### Mon\n\nLunch\n\n### Tue\n\nLunch",
    "### Mon\n\nLunch at 1\n\n### Tue\n\nLunch",
    "### Mon\n\nLunch",
    "### Mon\n\nLunch at 1",
  ],
  [
    "### Mon\n\nLunch\n\n### Tue\n\nBoat",
    "### Mon\n\nLunch\n\n### Tue\n\nBoat\n\nSwim",
    "### Mon\n\nLunch",
    "### Mon\n\nLunch\n\n### Tue\n\nSwim",
  ],
  [
    "### Mon\n\n- Taxi\n- Pay\n\n### Wed\n\n- Rest",
    "### Mon\n\n- Taxi\n- Pay Ana\n\n### Wed, Faro\n\n- Rest",
    "### Mon\n\n* Taxi\n\n### Tue\n\n* Boat\n\n### Wed\n\n* Rest\n* Taxi\n* Rest",
    "### Mon\n\n* Taxi\n* Pay Ana\n\n### Tue\n\n* Boat\n\n### Wed, Faro\n\n* Rest\n* Taxi\n* Rest",
  ],
  [
    "### Day 1: Fez\n\n### Day 2: Rabat",
    "### Day 1: Fez\n\n### Day 2: Rabat\n\nMuseum",
    "### Day 1: Fez\n\n### Day 2: Ouazzane\n\n### Day 3: Rabat",
    "### Day 1: Fez\n\n### Day 2: Ouazzane\n\n### Day 3: Rabat\n\nMuseum",
  ],
  [
    "### Klein\n\n* [ ] Call\n\n### Adams\n\n* [ ] Call",
    "### Adams\n\n- [ ] Call\n\n### Klein\n\n- [ ] Call",
    "### Klein\n\n* [x] Call\n\n### Adams\n\n* [ ] Call",
    "### Adams\n\n* [ ] Call\n\n### Klein\n\n* [x] Call",
  ],
  [
    "**Day 1**\n\nTaxi\n\nLunch\n\n**Day 2**\n\nLunch\n\nHike",
    "**Day 1**\n\nTaxi\n\nLunch\n\n**Day 2**\n\nLunch\n\n**Day 3**\n\nLunch\n\nHike",
    "**Day 1**\n\nTaxi\n\nLunch\n\n**Day 2**\n\nLunch at 1\n\nHike\n\nTea",
    "**Day 1**\n\nTaxi\n\nLunch\n\n**Day 2**\n\nLunch\n\n**Day 3**\n\nLunch at 1\n\nHike\n\nTea",
  ],
  [
    "| To |\n| --- |\n| Faro |",
    "| To | At |\n| --- | --- |\n| Faro | 9 |",
    "| To | By |\n| --- | --- |\n| Faro | bus |",
    "| To         | By         | At         |\n| ---------- | ---------- | ---------- |\n| Faro       | bus        | 9          |",
  ],
  ["Name:\n\nTown:", "Name: Ana\n\nTown:", "Name:\n\nTown: Oslo", "Name: Ana\n\nTown: Oslo"],
];

it("joins days, lists, tables, code and wrapped lines that both have written on, in pages without blocks", async () => {
  const { changes, draft, refresh, content } = await createReview();
  for (const [n, [body = ""]] of JOINED.entries()) content.run(createPage(`${n}`, { body }));
  const update = { kind: "page", action: "update" } as const;
  const first = await draft(JOINED.map(([, body], n) => ({ ...update, id: `${n}`, pageId: `${n}`, body })));
  for (const [n, [, , body = ""]] of JOINED.entries()) {
    const { title, blocks, revision } = content.page(`${n}`);
    content.run({ type: "save-page", id: `${n}`, expectedRevision: revision, title, blocks, body });
  }
  await changes.apply("ws", approvalOf(await refresh(first)));
  expect(JOINED.map((_, n) => content.page(`${n}`).body)).toEqual(JOINED.map(([, , , body]) => `${body}\n`));
});
