/*
 * Drives whole conversations in a page to check where their text stands on screen: when a reading
 * position is kept, when the view follows a growing answer, and where the find bar leads. Tests
 * start from openSessions and usually go through readAt, which scrolls to a text and returns its
 * locator with its top edge. Later steps compare topOf with that number, or expect distanceToEnd
 * to be 0. A scripted answer pauses at a hold step, so that a test can act in the middle of it and
 * let it go on with engine.release.
 */
import type { Step } from "@test/support/engine-script";
import type { Locator } from "playwright-core";
import { expect, test } from "vitest";
import { longConversation, openSessions } from "./open-sessions";

/**
 * 40 paragraphs of 21 characters each, 840 in all, so that an answer grows by many lines.
 */
const LINES: Step = { say: "One more paragraph.\n\n", repeat: 40, chunk: 60, everyMs: 2 };
/**
 * The hold cuts the turn in two: nothing after "Halfway." comes before a test releases "more". A
 * test that never releases it has a running turn until its end, which the find bar test needs for
 * its Escape.
 */
const TWO_BURSTS = {
  turns: [{ steps: [LINES, { say: "Halfway.\n\n" }, { hold: "more" }, LINES, { say: "The end." }] }],
};

/**
 * Rounded, because layout yields fractions of a pixel. An element that isn't visible has no box
 * and gives NaN, which equals no remembered number, so a poll for such a number goes on until the
 * element shows.
 */
const topOf = async (element: Locator) => Math.round((await element.boundingBox())?.y ?? Number.NaN);
/**
 * The greatest possible scrollTop is scrollHeight less clientHeight: with 5000 and 700 it is 4300,
 * and a scrollTop of 4300 gives 0. Rounding is needed since scrollTop can be a fraction while the
 * other two are whole numbers.
 */
const distanceToEnd = (thread: Locator) =>
  thread.evaluate(({ scrollHeight, clientHeight, scrollTop }) =>
    Math.round(scrollHeight - clientHeight - scrollTop),
  );
/**
 * One frame isn't enough: its callback runs before the layout and the resize observers of that
 * same frame. The second callback comes after them, so that a correction they make to the scroll
 * position has been made when this resolves.
 */
const nextFrames = (thread: Locator) =>
  thread.evaluate(
    () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve))),
  );

/**
 * Brings the text to the upper edge of the view and notes where it stands. The order matters:
 * measured before the scroll has settled, the top would be no fixed point to compare with later.
 */
async function readAt(thread: Locator, text: string) {
  const message = thread.getByText(text);
  // A part that is drawn later may change its height and push the text away, so nothing may be
  // left undrawn before the scroll.
  await expect.poll(() => thread.locator("[data-part=undrawn]").count()).toBe(0);
  await message.evaluate((element) => element.scrollIntoView());
  await nextFrames(thread);
  return { message, top: await topOf(message) };
}

test("the reading position outlasts other sessions, other views and a new width", async () => {
  const { page, pageErrors, thread, sessionRow } = await openSessions({
    A: longConversation("A", 150),
    B: longConversation("B", 150),
  });
  await sessionRow("A").click();
  await thread.getByText("A answer 149.").waitFor();
  await expect.poll(() => distanceToEnd(thread)).toBe(0);
  // Question 60 is far from both ends of the conversation, so that a view which merely returned to
  // the top or the end would fail the comparisons below.
  const { message, top } = await readAt(thread, "A question 60?");

  await sessionRow("B").click();
  await thread.getByText("B answer 149.").waitFor();
  await expect.poll(() => distanceToEnd(thread)).toBe(0);
  await sessionRow("A").click();
  // The locator looks the message up anew after each switch. Its place is compared once all parts
  // are drawn, since the heights above it are final only then.
  await expect.poll(() => thread.locator("[data-part=undrawn]").count()).toBe(0);
  await expect.poll(() => topOf(message)).toBe(top);

  await page.getByRole("button", { name: "Home", exact: true }).click();
  await sessionRow("A").click();
  await expect.poll(() => topOf(message)).toBe(top);
  // Each narrower width wraps the text above the message into more lines, so an unchanged
  // scrollTop would show another line. The message itself has to keep its top.
  for (const width of [850, 700]) {
    await page.setViewportSize({ width, height: 700 });
    await nextFrames(thread);
    await expect.poll(() => topOf(message)).toBe(top);
  }

  await page.getByRole("button", { name: "Scroll to bottom" }).click();
  await expect.poll(() => distanceToEnd(thread)).toBe(0);
  expect(pageErrors).toEqual([]);
});

test("a prompt jumps to the end, and the view follows the answer only while the reader stays there", async () => {
  const { thread, box, send, engine } = await openSessions(
    { A: longConversation("A", 20) },
    { script: TWO_BURSTS },
  );
  // Reading far up first makes the jump to the end a real movement, which the prompt alone has to
  // cause.
  await readAt(thread, "A question 4?");
  await send("go");
  await thread.getByText("Halfway.").waitFor();
  await expect.poll(() => distanceToEnd(thread)).toBe(0);
  // Five lines of text make the input box higher and can take that height from the thread. The end
  // must stay in view even though no answer text arrives meanwhile.
  await box.fill("a\nb\nc\nd\ne");
  await nextFrames(thread);
  await expect.poll(() => distanceToEnd(thread)).toBe(0);

  // This leaves the end on purpose. The second burst then grows below the reader, and the top must
  // be the same after it.
  const { message, top } = await readAt(thread, "A question 18?");
  engine.release("more");
  // The end of the text has to be found under a parent without data-live-answer, so this waits for
  // the finished answer and not just for its last words.
  await thread.locator(":not([data-live-answer]) > [data-scroll-anchor]", { hasText: "The end." }).waitFor();
  await nextFrames(thread);
  expect(await topOf(message)).toBe(top);
});

test("an answer is followed again after a look at another conversation, also above a message that waits", async () => {
  // All but three are lower than the room that is kept for them, so that drawing them scrolls.
  const messages = Array.from({ length: 150 }, (_, index) =>
    index % 50 === 49 ? "A paragraph.\n\n".repeat(120) : `${index}`,
  );
  // The first hold gives time to visit the other conversation. The second is never released, so
  // the turn doesn't end and "And then?" goes on waiting below the answer.
  const steps: Step[] = [
    { say: "Halfway.\n\n" },
    { hold: "more" },
    { say: "One more paragraph.\n\n", repeat: 100, chunk: 20, everyMs: 10 },
    { say: "The end." },
    { hold: "end" },
  ];
  const { page, thread, send, sessionRow, engine } = await openSessions(
    { A: messages, B: ["Why?", "Because."] },
    { script: { turns: [{ steps }] } },
  );
  await sessionRow("A").click();
  await thread.getByText("148").waitFor();
  await send("go");
  await thread.getByText("Halfway.").waitFor();
  // Sent while the first turn is still held, which puts a waiting message under the growing
  // answer.
  await send("And then?");
  await sessionRow("B").click();
  await thread.getByText("Because.").waitFor();
  await sessionRow("A").click();
  await thread.getByText("Halfway.").waitFor();
  engine.release("more");
  await thread.getByText("The end.").waitFor();
  await thread.getByText("And then?").waitFor();
  await expect.poll(() => thread.locator("[data-part=undrawn]").count()).toBe(0);
  await expect.poll(() => distanceToEnd(thread)).toBe(0);
  // The button's absence shows that the window itself takes the view to be at the end, beyond what
  // the measured distance says.
  expect(await page.getByRole("button", { name: "Scroll to bottom" }).count()).toBe(0);
});

test("a reader inside the live answer stays at the same line, in the same elements, when it is finished", async () => {
  // "Nearly. " and "The end." have no blank line between them, so the last paragraph is still open
  // at the hold and is completed after the release.
  const steps = [
    LINES,
    { say: "Halfway.\n\n" },
    LINES,
    { say: "Nearly. " },
    { hold: "end" },
    { say: "The end." },
  ];
  const { thread, send, engine } = await openSessions(
    { A: ["Why?", "Because."] },
    { script: { turns: [{ steps }] } },
  );
  await send("go");
  await thread.getByText("Nearly.").waitFor();
  const { message, top } = await readAt(thread, "Halfway.");
  // A locator would also find a new element with the same text. The handle stays with this one
  // node, so isConnected turns false if finishing the answer replaces it.
  const line = await message.elementHandle();
  engine.release("end");
  await thread.locator("[data-live-answer]").waitFor({ state: "detached" });
  await nextFrames(thread);
  expect(await topOf(message)).toBe(top);
  expect(await line?.evaluate(({ isConnected }) => isConnected)).toBe(true);
});

test("without Auto Scroll not even a prompt moves the view", async () => {
  const { thread, send } = await openSessions(
    { A: longConversation("A", 20) },
    { script: TWO_BURSTS, settings: { autoScroll: false } },
  );
  // The last answer is in view, so the prompt and the first burst arrive right below the reader,
  // and any following would move this top.
  const { message, top } = await readAt(thread, "A answer 19.");
  await send("go");
  await thread.getByText("Halfway.").waitFor();
  await nextFrames(thread);
  expect(await topOf(message)).toBe(top);
});

test("the find bar marks, steps and wraps over the whole conversation, and its Escape leaves the turn running", async () => {
  // Lowercasing "İ" gives two code units, so in a lowercased copy NEEDLE starts at 7 instead of 4,
  // and offsets taken from there would mark the wrong letters. In the other message, the word that
  // bold type splits adds nothing to the expected count of 2.
  const messages = longConversation("A", 150).with(2, "İİİ NEEDLE").with(81, "a needle, a nee**dle**");
  const { page, pageErrors, thread, send, engine } = await openSessions(
    { A: messages },
    { script: TWO_BURSTS },
  );
  const counter = () => page.getByRole("search").getByRole("status").textContent();
  // Reads the highlight registry, as such marks add no elements to the page. The slice takes both
  // offsets from the start node, so it fits a match within one text node. Without a highlight the
  // list is empty.
  const marked = () =>
    page.evaluate(() =>
      [...(CSS.highlights.get("oru-search-current") ?? [])].map(
        ({ startContainer, startOffset, endOffset }) => {
          const { top } = startContainer.parentElement!.getBoundingClientRect();
          return {
            text: startContainer.nodeValue!.slice(startOffset, endOffset),
            inView: top > 0 && top < innerHeight,
          };
        },
      ),
    );
  await send("go");
  await thread.getByText("Halfway.").waitFor();

  await page.keyboard.press("Control+f");
  await page.keyboard.type("Needle");
  await expect.poll(counter).toBe("1/2");
  await expect.poll(marked).toEqual([{ text: "NEEDLE", inView: true }]);
  // Stepping back from the first of two matches wraps to the last, and Enter then wraps forward to
  // 1/2.
  await page.keyboard.press("Shift+Enter");
  await expect.poll(marked).toEqual([{ text: "needle", inView: true }]);
  await page.keyboard.press("Enter");
  await expect.poll(counter).toBe("1/2");
  // The search text is now "Needles", which nothing contains.
  await page.keyboard.type("s");
  await expect.poll(counter).toBe("0/0");

  await page.keyboard.press("Escape");
  await page.getByRole("search").waitFor({ state: "detached" });
  // The turn is still held at "more", so an Escape that went past the find bar could have aborted
  // it.
  expect(engine.received("abort")).toEqual([]);

  const palette = page.getByRole("combobox", { name: /^Search commands/ });
  await page.keyboard.press("Control+Shift+K");
  await palette.waitFor();
  // With the command palette open, the shortcut must not take the focus: what is typed next has to
  // land in the palette.
  await page.keyboard.press("Control+f");
  await page.keyboard.type("settings");
  expect(await palette.inputValue()).toBe("settings");
  expect(pageErrors).toEqual([]);
});

test("the find bar reaches turns that were never drawn, and the place it leads to is remembered", async () => {
  // With the two messages before them, these make 150, which puts the long answer far above the
  // end where the session opens.
  const prompts = Array.from({ length: 148 }, (_, index) => ({ role: "user", content: `prompt ${index}` }));
  const { page, pageErrors, thread, sessionRow } = await openSessions({
    // Far higher than its length lets expect, so that the place lies below what was the end.
    A: ["first", `${"1\n\n".repeat(500)}A snake\\_case name`, ...prompts],
    B: ["other"],
  });
  await sessionRow("A").click();
  await thread.getByText("prompt 147").waitFor();
  const answer = thread.getByText("A snake_case name");
  // The answer isn't in the page at all yet, so the search can't find it by looking through
  // elements.
  expect(await answer.count()).toBe(0);

  await page.keyboard.press("Control+f");
  // The message is written as snake\_case in Markdown, so the match has to be made against the
  // text as it is shown.
  await page.keyboard.insertText("snake_case");
  await expect.poll(() => page.getByRole("search").getByRole("status").textContent()).toBe("1/1");
  await expect.poll(() => topOf(answer)).toBeGreaterThan(0);
  await nextFrames(thread);
  // Taken after the jump has settled. This is the place the session must return to, though the
  // find bar and not the reader scrolled there.
  const top = await topOf(answer);

  await page.keyboard.press("Escape");
  await sessionRow("B").click();
  await thread.getByText("other").waitFor();
  await sessionRow("A").click();
  await expect.poll(() => topOf(answer)).toBe(top);
  await thread.press("End");
  await expect.poll(() => distanceToEnd(thread)).toBe(0);
  expect(pageErrors).toEqual([]);
});

test("in a small window the review rail leaves the technical chat its room, and opens under it", async () => {
  const { page, thread } = await openSessions({ A: ["Why?", "Because."] });
  await page.setViewportSize({ width: 800, height: 600 });
  await page.getByRole("button", { name: "Technical details" }).click();
  await page.getByRole("button", { name: "Review panel" }).click();
  const rail = await page.getByRole("complementary", { name: "Review" }).boundingBox();
  const chat = await thread.boundingBox();
  // Of the 800 pixels the chat keeps at least 480. The rail must share its left edge and width,
  // which it can't do as a column beside it.
  expect(chat!.width).toBeGreaterThanOrEqual(480);
  expect(rail).toMatchObject({ x: chat!.x, width: chat!.width });
});

test("a reader at the end stays there when the view shrinks around them", async () => {
  const { page, thread } = await openSessions({ A: longConversation("A", 20) });
  await thread.getByText("A answer 19.").waitFor();
  await expect.poll(() => distanceToEnd(thread)).toBe(0);

  // The browser's own correction for rewrapped text scrolls before any observer hears of the new size.
  await thread.evaluate((element) => {
    // Shrinking leaves scrollTop as it is: a view of 600 at the end is then 400 away from it, and
    // 405 after the next line. That small upward scroll must not be taken for a reader who leaves
    // the end.
    element.style.maxHeight = "200px";
    element.scrollTop -= 5;
  });
  await nextFrames(thread);
  await expect.poll(() => distanceToEnd(thread), { timeout: 5000 }).toBe(0);
  await expect.poll(() => page.getByRole("button", { name: "Scroll to bottom" }).count()).toBe(0);
});
