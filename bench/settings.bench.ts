/*
 * Times two things a user sees at once: the settings opening, and a new colour taking effect
 * across the window. Both are clocked inside the page, from the event to just after the frame that
 * shows its result, and judged by the median of nine rounds. The colour is also set directly on
 * the root element in turn with the editor, which shows how much of the time is the browser's own;
 * that figure is printed but not tested.
 */
import { openChat } from "@test/window/composer/open-chat";
import { openSettings } from "@test/window/settings/open-settings";
import { expect, it } from "vitest";
import { median } from "./timing";

const ROUNDS = 9;
const FRAME_MS = 1000 / 60;

it("the settings open at once when their code is loaded", async () => {
  const { page } = await openChat();
  // This first opening loads the code, and lies outside the measured rounds.
  const { button, categories } = await openSettings(page, "Appearance");
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    await button("Home").click();
    // The old categories must be gone, or the loop below would find them in its first frame and
    // measure nothing.
    await categories.waitFor({ state: "detached" });
    const painted = button("Settings").evaluate(async (entry: HTMLElement) => {
      const start = performance.now();
      entry.click();
      do await new Promise(requestAnimationFrame);
      while (!document.querySelector('[aria-label="Settings categories"]'));
      await new Promise((resolve) => setTimeout(resolve));
      return performance.now() - start;
    });
    times.push(await painted);
  }
  console.info(
    `settings open in ${median(times).toFixed(0)} ms, at worst ${Math.max(...times).toFixed(0)} ms`,
  );
  expect(median(times)).toBeLessThan(60);
});

it("a colour changed in the theme editor is painted within two frames", async () => {
  const { page } = await openChat();
  const { button } = await openSettings(page, "Appearance");
  await button("Create theme").click();
  for (const name of ["Syntax colors", "Advanced"]) await page.getByRole("dialog").getByText(name).click();
  const swatch = page.locator('[type=color][aria-label="App background"]');
  const paint = (color: string, byEditor: boolean) =>
    swatch.evaluate(
      async (picker: HTMLInputElement, { color, byEditor }) => {
        const { style } = document.documentElement;
        // The pause comes before the clock starts, which gives work left from the round before
        // time to finish uncounted.
        await new Promise((resolve) => setTimeout(resolve, 300));
        const start = performance.now();
        if (byEditor) {
          // As the picker does it, unseen by React's own setter.
          Reflect.set(HTMLInputElement.prototype, "value", color, picker);
          picker.dispatchEvent(new Event("input", { bubbles: true }));
        } else style.setProperty("--color-app", color);
        // Ends when the root's own style holds exactly the string that was sent. The direct way
        // has set it already and so needs one frame; the editor's way has to get it there first.
        do await new Promise(requestAnimationFrame);
        while (style.getPropertyValue("--color-app") !== color);
        await new Promise((resolve) => setTimeout(resolve));
        return performance.now() - start;
      },
      { color, byEditor },
    );
  const times: number[] = [];
  // The floor: what the browser needs for one changed variable, with none of our code.
  const bare: number[] = [];
  // The round is one hex digit of the colour, so no round finds its value already in place: round
  // 0 sends #f0f0e0, round 1 #f1f0e0. More than ten rounds would make seven digits, which is no
  // colour.
  for (let round = 0; round < ROUNDS; round++) {
    times.push(await paint(`#f${round}f0e0`, true));
    bare.push(await paint(`#e${round}f0f0`, false));
  }
  console.info(
    `a colour is painted in ${median(times).toFixed(0)} ms, at worst ${Math.max(...times).toFixed(0)} ms; by the browser alone in ${median(bare).toFixed(0)} ms`,
  );
  expect(median(times)).toBeLessThan(2 * FRAME_MS);
});
