/*
 * Times how long a trip's page takes to appear after the last reply it needed, and checks that
 * opening it sends no request twice. Each round leaves the page, notes the last entry of the
 * service's log, clicks the trip and looks at the document frame by frame until the expected texts
 * are there. The log entries after the noted one give the questions and their times.
 */
import { openTripPage } from "@test/window/record-widgets/open-trip-page";
import { expect, it } from "vitest";
import { median } from "./timing";

const ROUNDS = 7;
const MAX_PAINT_MS = 60;
/** What each of the widgets that read shows once it has its answer. */
const SHOWN = [
  "Next payment obligations",
  "A journey for Rivera family",
  "3 draft changes",
  "Add the preferences and priorities",
  "2 people assigned to this trip",
];

it("a trip's page is painted soon after the service's last answer, and asks for nothing twice", async () => {
  const { service, page, button, tripInTree } = await openTripPage();
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    await button("Templates & playbooks").click();
    await page.waitForTimeout(500);
    const before = (await service.log()).at(-1)!.n;
    const painted = await tripInTree.evaluate(async (row: HTMLElement, texts) => {
      row.click();
      let shown = "";
      do {
        await new Promise(requestAnimationFrame);
        shown = document.querySelector("main")!.textContent;
      } while (!texts.every((text) => shown.includes(text)));
      // A frame callback runs before its frame is painted, so the clock is read in a later turn.
      await new Promise((resolve) => setTimeout(resolve));
      return Date.now();
    }, SHOWN);
    // Gives late requests time to reach the log, so that a repeat after the paint is caught too.
    await page.waitForTimeout(500);
    const asked = await service.log(before);
    const questions = asked.map(({ path, body }) => `${path} ${JSON.stringify(body)}`);
    expect(questions.filter((question, index) => questions.indexOf(question) !== index)).toEqual([]);
    // The service answers at once.
    times.push(painted - Math.max(...asked.map(({ at }) => at).filter((at) => at <= painted)));
  }
  const time = median(times);
  console.info(`a trip's page: painted ${time.toFixed(0)} ms after the service's last answer`);
  expect(time).toBeLessThan(MAX_PAINT_MS);
});
