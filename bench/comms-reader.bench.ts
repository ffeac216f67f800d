/*
 * Checks that a conversation stays smooth to scroll once 2,000 messages are loaded. It writes the
 * chat straight into the index database of the opened app, goes to it through the Conversations
 * section, and presses the button for older messages until none is left. The longest frame is
 * taken for the loading and for the scrolling, but only the scrolling has a limit.
 */
import { sha256 } from "@main/util/digest";
import { openComms } from "@test/window/comms/open-comms";
import Sqlite from "better-sqlite3";
import type { Page } from "playwright-core";
import { expect, it } from "vitest";
import { longestFrame } from "./timing";

const MESSAGES = 2_000;
const FRAME_LIMIT_MS = 50;
const TEXT = "The hotel confirms the room, and asks when we arrive. ";

/** A chat of two people over some weeks, newer than all others. */
function fillIndex(path: string): void {
  const db = new Sqlite(path);
  const insert = db.prepare(
    `INSERT INTO messages (id, at, channel, account, chat_id, chat_name, sender, from_me, text, hash, attachments)
     VALUES (?, ?, 'imessage', 'mac', 'imessage:+15550100300', 'Long talk', 'Mara', ?, ?, ?, '[]')`,
  );
  // One transaction spares a separate commit for each of the 2,000 rows.
  db.transaction(() => {
    for (let n = 0; n < MESSAGES; n++) {
      // Half an hour lies between two messages, so the chat spans about 42 days and message 0 is
      // the newest.
      const at = new Date(Date.now() - n * 1_800_000).toISOString();
      // Every third message is one's own, and the text has one to five sentences, so the rows
      // differ in height: message 4 has five, message 5 has one.
      insert.run(
        sha256(`long ${n}`),
        at,
        n % 3 ? 0 : 1,
        `${n} ${TEXT.repeat(1 + (n % 5))}`,
        sha256(`hash ${n}`),
      );
    }
  })();
  db.close();
}

/** From within the page: Playwright's own waits would weigh on it. */
const loadAll = (page: Page) =>
  page.evaluate(async () => {
    const reader = document.querySelector("[aria-label='Communication reader']")!;
    const older = () =>
      [...reader.querySelectorAll("button")].find((each) => /^Load older/.test(each.textContent));
    // The button is looked up anew each time, since loading may replace it, and the loop ends when
    // it is gone.
    while (older()) {
      older()!.click();
      await new Promise(requestAnimationFrame);
    }
  });

it("scrolls a conversation of 2,000 loaded messages", async () => {
  const { page, main, comms, results, openSection } = await openComms();
  fillIndex(comms.indexPath);
  await openSection("Conversations");
  await results.getByRole("button", { name: "Long talk" }).click();
  const messages = main.getByRole("region", { name: "Communication reader" }).getByRole("listitem");
  await messages.first().waitFor();
  const loadMs = await longestFrame(page, () => loadAll(page));
  // The scrolling means something only if all messages are really in the list.
  expect(await messages.count()).toBe(MESSAGES);

  // The wheel turns go to whatever lies under the mouse, so it has to be over the list first.
  await messages.last().hover();
  const scrollMs = await longestFrame(page, async () => {
    for (let turn = 0; turn < 300; turn++) await page.mouse.wheel(0, -800);
  });
  console.info(
    `2,000 messages: longest frame ${scrollMs} ms while scrolling, ${loadMs} ms while loading them page by page`,
  );
  expect(scrollMs).toBeLessThan(FRAME_LIMIT_MS);
});
