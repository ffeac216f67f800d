import { openChat } from "@test/window/composer/open-chat";
import { openSettings } from "@test/window/settings/open-settings";
import { expect, it } from "vitest";
import { median } from "./timing";

const ROUNDS = 9;

it("the settings open at once when their code is loaded", async () => {
  const { page } = await openChat();
  const { button, categories } = await openSettings(page, "Appearance");
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    await button("Home").click();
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
  expect(median(times)).toBeLessThan(100);
});
