/*
 * Measures how soon the list and the tree of 3,000 sessions show rows, and how evenly they scroll.
 * Each of the five rounds for a view goes back to one known session and runs the view's command
 * from the composer. Scrolling is measured afterwards, in the view that the last round left open.
 */
import { installEngine } from "@test/support/engine";
import { tempDir } from "@test/support/sandbox";
import { openProject } from "@test/window/sessions/open-project";
import type { Page } from "playwright-core";
import { expect, it } from "vitest";
import { longestFrame, median } from "./timing";

const SESSIONS = 3_000;
const PROJECTS = 30;
const FIRST_SCREEN_LIMIT_MS = 100;
const FRAME_LIMIT_MS = 50;

/** From the click on a command to the frame that shows rows. Only the tree's first round waits for the host. */
async function firstScreenMs(page: Page, command: string, row: string): Promise<number> {
  await page.getByRole("button", { name: "Newest", exact: true }).first().click();
  await page.locator("[data-composer] textarea").fill(`/${command}`);
  return page.getByRole("option", { name: `/${command} ` }).evaluate(async (option: HTMLElement, row) => {
    // The clock runs inside the page, so the round trips between the test and the browser are not
    // counted.
    const clicked = performance.now();
    option.click();
    // At least one frame passes before the first look, and a row that is in the document but
    // hidden does not end the wait.
    do await new Promise(requestAnimationFrame);
    while (!document.querySelector(row)?.checkVisibility({ visibilityProperty: true }));
    // A frame's callbacks run before it is painted. The timeout comes in a later task, so that
    // frame's work is counted too.
    await new Promise((resolve) => setTimeout(resolve));
    return performance.now() - clicked;
  }, row);
}

it("shows and scrolls the list and the tree of 3,000 sessions", async () => {
  const [home, workspace] = [tempDir("home"), tempDir("project")];
  const engine = installEngine({}, { home });
  // Starts at 1 because the session made after the loop is the 3,000th. Each is a minute older
  // than the one before, so that last one stays the newest.
  for (let index = 1; index < SESSIONS; index++) {
    const messages = [`Look into the invoice number ${index}`, "Done."];
    engine.pastSession({ cwd: `/srv/app-${index % PROJECTS}`, messages, time: Date.now() - index * 60_000 });
  }
  engine.pastSession({ cwd: workspace, name: "Newest", messages: ["Hello", "Hello."] });
  const { page, thread } = await openProject(engine, { home, workspace });
  await thread.getByText("Hello.").waitFor();

  // The host lists the newest 100 sessions, and gives the tree 2,000.
  const views = { resume: "[data-view=sessions] li", fork: "[data-view=timeline] nav button" };
  for (const [command, row] of Object.entries(views)) {
    const times: number[] = [];
    for (let round = 0; round < 5; round++) times.push(await firstScreenMs(page, command, row));
    // Behind the read that the view has just asked for.
    await page.evaluate(() => window.oruDesktop.session.getLineage().then(() => {}));
    // Wheel events go to whatever is under the pointer, so it has to be over the rows.
    await page.locator(row).nth(3).hover();
    const frameMs = await longestFrame(page, async () => {
      // Forty turns of 200 pixels go down 8,000 pixels, and forty more come back.
      for (let turn = 0; turn < 80; turn++) await page.mouse.wheel(0, turn < 40 ? 200 : -200);
    });

    console.info(
      `/${command} with ${SESSIONS} sessions: first screen ${times.map(Math.round).join(", ")} ms;`,
      `longest frame while scrolling ${frameMs} ms`,
    );
    expect.soft(median(times)).toBeLessThan(FIRST_SCREEN_LIMIT_MS);
    expect.soft(frameMs).toBeLessThanOrEqual(FRAME_LIMIT_MS);
  }
});
