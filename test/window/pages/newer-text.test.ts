/*
 * Checks what becomes of the cursor, the selection, the undo history and half-typed input when a
 * page is saved by somebody else while it is open. One page called "Plan" is used throughout a
 * test: a command to the store plays the other person, and the keyboard plays the user. After most
 * such saves the tests wait until the editor shows the new words, then type and compare the saved
 * Markdown exactly.
 */
import type { PageDocument } from "@shared/content/page-document";
import { expect, test } from "vitest";
import { openPages } from "./open-pages";

/**
 * Reduces text to its letters and digits, so that Markdown can be compared with what the editor
 * shows: "* Bus\n  * Ferry" becomes "Bus Ferry". The language of a code block is dropped first, as
 * it would count as a word. Text without words gives undefined on both sides, so an empty page
 * compares equal as well.
 */
const wordsOf = (text: string) =>
  text
    .replace("```text", "")
    .match(/[\p{L}\d]+/gu)
    ?.join(" ");

/** An open page, which somebody else saves, too. */
async function openPlan() {
  // The page has to be in the store before anyone else can save it, hence the first words and the
  // save below.
  const pages = await openPages();
  const { page, editor, status, stored, storeCommand } = pages;
  async function press(...keys: string[]) {
    for (const key of keys) await page.keyboard.press(key);
  }
  async function saveElsewhere(body: string, document: PageDocument | null = null) {
    // Reading the page right before the save gives the current revision, so that the command is
    // not based on an older one. Title and blocks are passed on unchanged.
    const { id, revision, title, blocks } = await stored("Plan");
    const theirs = { type: "save-page", id, expectedRevision: revision, title, blocks } as const;
    await storeCommand({ ...theirs, body, document });
  }
  await pages.addPage("Plan");
  await page.keyboard.type("New");
  await press("Control+s");
  await status("Saved in this workspace");
  return {
    ...pages,
    press,
    saveElsewhere,
    // Returns only when the editor has taken in the new words. Keys pressed earlier would act on
    // the older text.
    async showNewer(body: string, document?: PageDocument) {
      await saveElsewhere(body, document);
      await expect.poll(async () => wordsOf(await editor.innerText())).toBe(wordsOf(body));
    },
    // The body is compared exactly, but for blank space at its end, so list marks and the padding
    // of table cells count. The message names the case that failed.
    async expectSaved(body: string, message?: string) {
      await press("Control+s");
      await expect.poll(async () => (await stored("Plan")).body.trimEnd(), { message }).toBe(body);
    },
  };
}

/** With "^" for the cursor. */
const CHANGES: [what: string, before: string, after: string][] = [
  ["a new first line", "Bus 20\n\nFerry 90^\n\nTaxi 30", "Rooms 900\n\nBus 20\n\nFerry 90^\n\nTaxi 30"],
  ["a line less above", "Bus 20\n\nFer^ry 90\n\nTaxi 30", "Fer^ry 90\n\nTaxi 30"],
  ["another order", "Bus 20\n\nFerry 90^\n\nTaxi 30", "Taxi 30\n\nFerry 90^\n\nBus 20"],
  ["the line elsewhere", "Bus 20^\n\nFerry 90\n\nTaxi 30", "Ferry 90\n\nTaxi 30\n\nBus 20^"],
  ["more words in it", "Bus 20\n\nFerry 90^", "Bus 20 each\n\nThe bus\n\nThe Ferry 90^"],
  ["a word corrected", "Bus\n\nStay on Fayal tonight^", "Train\n\nBus\n\nStay on Faial tonight^"],
  ["a number corrected", "Bus 20\n\nFerry 90^\n\nTaxi 30", "Bus 20\n\nFerry 95^\n\nTaxi 30"],
  ["the same words above", "Rest\n\nBus\n\nRest^\n\nTaxi", "Rest\n\nBus\n\nRest^ a bit\n\nTaxi"],
  ["two of it", "Bus\n\nCall the hotel. Ask Ana^", "Bus 20\n\nCall the hotel.\n\nAsk Ana^"],
  ["two in one", "Bus\n\nCall Rui\n\nAsk Ana^", "Bus\n\nCall Rui, ask Ana^"],
  [
    "words at both ends of all",
    "Bus\n\nFerry^\n\nTaxi",
    "9:00 Bus, 20 €\n\n10:00 Ferry^, 25 €\n\n11:00 Taxi, 30 €",
  ],
  ["all tidied", "pay Rui\n\ncall Ana^\n\nask Tom", "* [ ] Pay Rui.\n* [ ] Call Ana^.\n* [ ] Ask Tom."],
  ["other words", "Bus 20\n\nCall Ana^\n\nTaxi 30", "Bus 20\n\nPhone Rui first^\n\nTaxi 30"],
  ["the last word", "Bus\n\nStay on Faial^", "Bus\n\nStay on Pico^"],
  ["the line gone", "Bus 20\n\nFerry 90^\n\nTaxi 30", "Bus 20\n\nTaxi 30\n\n^"],
  ["another one there", "Bus 20\n\nHotel Mar 90^", "Hotel Sol 80\n\nBus 20\n\n^"],
  ["an empty page", "Bus 20^", "^"],
  ["a list", "* Bus\n  * Ferry^\n* Taxi", "* Rooms\n* Bus\n  * Ferry^\n* Taxi"],
  ["code", "```text\nb = 2^\n```", "```text\na = 1\nb = 2^\nc = 3\n```"],
  [
    "a table",
    "| June | July |\n| --- | --- |\n| Pico | Faial^ |",
    "Ferry\n\n| June       | July       |\n| ---------- | ---------- |\n| Sol        | Mar        |\n| Pico       | Faial^     |",
  ],
];

test("the next words stand where the user was writing, whatever somebody else has made of the page", async () => {
  const { page, editor, press, showNewer, expectSaved } = await openPlan();
  for (const [what, before, after] of CHANGES) {
    // Each case runs on the page that the last one left. This is possible because that one ended
    // with a save.
    await showNewer(before.replace("^", ""));
    // Cuts out the piece of the line around the cursor, without list marks and cell borders, and
    // splits it there. "Fer^ry 90" gives "Fer" and "ry 90", and the cell "| Faial^ |" gives
    // "Faial" and an empty rest.
    const [words = "", rest = ""] = /[^\n|*]*\^[^\n|]*/.exec(before)![0].trim().split("^");
    // The last match is taken because a line may occur twice, as "Rest" does with the cursor in
    // the lower one.
    await editor
      .getByText(words + rest.trim())
      .last()
      .click();
    // End and then one step left for each character of the rest: five for "ry 90", which puts the
    // cursor right behind "Fer".
    await press("End", ...Array(rest.trim().length).fill("ArrowLeft"));
    await showNewer(after.replace("^", ""));
    await page.keyboard.type("x");
    // The typed letter has to stand where the mark is in the expected text. When the user's line
    // is gone, that is a new last line: "Bus 20\n\nTaxi 30\n\nx".
    await expectSaved(after.replace("^", "x"), what);
  }

  // A last line that is empty yet, while others were added.
  await showNewer("Bus 20");
  await editor.getByText("Bus 20").click();
  await press("End", "Enter");
  // The empty line exists only in this editor. It has to stay below the added "Ferry 90", so that
  // "Taxi" becomes the third line and not the second.
  await showNewer("Bus 20\n\nFerry 90");
  await page.keyboard.type("Taxi");
  await expectSaved("Bus 20\n\nFerry 90\n\nTaxi");

  // The line that was made for the next words goes again if they are written elsewhere.
  const lines = () => editor.locator("[data-content-type=paragraph]").count();
  await showNewer("Bus 20\n\nFerry 90\n\nTaxi");
  await editor.getByText("Ferry 90").click();
  await showNewer("Bus 20\n\nTaxi");
  // Two lines have words by now, so the third paragraph is the empty one that holds the cursor in
  // place of "Ferry 90".
  await expect.poll(lines).toBe(3);
  // Selecting everything and copying must work while that line is there; only the click into
  // "Taxi" makes it go.
  await press("Control+a", "Control+c");
  expect(await page.evaluate(() => navigator.clipboard.readText())).toContain("Taxi");
  await editor.getByText("Taxi").click();
  await expect.poll(lines).toBe(2);
  await press("End");

  // Selected words, which were gone for a moment.
  await press("Shift+Home");
  // "Taxi" is selected, disappears with this save and returns with the next one in another place.
  // The selection must return with it, so that typing replaces the word.
  await showNewer("Bus 20");
  await showNewer("Rooms 900\n\nTaxi\n\nBus 20");
  await page.keyboard.type("Train");
  await expectSaved("Rooms 900\n\nTrain\n\nBus 20");
});

test("what the user did before somebody else saved the page can still be taken back and done again", async () => {
  const { press, showNewer, expectSaved, stored } = await openPlan();
  await showNewer("Bus 20\n\nFerry 90\n\nTaxi 30");
  // Delete empties the last line and Backspace then removes it. A single Control+z further down
  // has to bring back both.
  await press("Control+End", "Shift+Home", "Delete", "Backspace");
  await expectSaved("Bus 20\n\nFerry 90");
  await showNewer("Rooms 900\n\nBus 20\n\nFerry 90");
  await press("Control+z");
  // Taking back the deletion restores "Taxi 30" but leaves "Rooms 900", which somebody else has
  // added in the meantime.
  await expectSaved("Rooms 900\n\nBus 20\n\nFerry 90\n\nTaxi 30");
  await press("Control+y");
  await expectSaved("Rooms 900\n\nBus 20\n\nFerry 90");

  // What others have written into a line that was moved stays there.
  await press("Control+Home", "Control+Shift+ArrowDown");
  const moved = "Bus 20\n\nRooms 900\n\nFerry 90";
  await expectSaved(moved);
  const { document } = await stored("Plan");
  // The stored document is sent back with its block ids, so the corrected line is still the same
  // block as the moved one.
  const corrected = JSON.parse(JSON.stringify(document).replace("900", "950"));
  await showNewer(moved.replace("900", "950"), corrected);
  await press("Control+z");
  // After Control+z the number is still 950 and the line is still in second place.
  await expectSaved(moved.replace("900", "950"));
});

test("what is typed at the moment when somebody else saves the page stays whole, and can be saved over it", async () => {
  const { page, editor, button, press, showNewer, saveElsewhere, expectSaved } = await openPlan();
  await showNewer("Bus 20\n\nFerry 90");
  await editor.getByText("Bus 20").click();
  await press("End");
  const input = await page.context().newCDPSession(page);
  // Opens an input method composition: "ni" is in the text but not yet final. This needs the
  // DevTools protocol, as ordinary key presses don't start one.
  await input.send("Input.imeSetComposition", { text: "ni", selectionStart: 2, selectionEnd: 2 });
  // Here showNewer would wait in vain, because the text being composed must not be replaced. The
  // notice is waited for instead.
  await saveElsewhere("Taxi 30\n\nBus 20");
  await page.getByText("A newer version has been saved.").waitFor();
  // Commits the composition, so the character takes the place of "ni".
  await input.send("Input.insertText", { text: "你" });
  await page.keyboard.type(" or so");
  await button("Use my draft as the next revision").click();
  // The user's version wins as a whole: "Ferry 90" is still there and the other person's "Taxi 30"
  // is not.
  await expectSaved("Bus 20你 or so\n\nFerry 90");
});
