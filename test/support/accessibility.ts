import axe from "axe-core";
import type { Page } from "playwright-core";

/** By design they are named by what they open: one shows the current model, the other asks the user to ask. */
const NAMED_BY_PURPOSE = /^label-content-name-mismatch: .*aria-label="(Select model|Open Sefa copilot)"/;

/** One line for each serious or critical fault on the screen. */
export async function seriousAccessibilityFaults(page: Page): Promise<string[]> {
  await page.evaluate(axe.source);
  const { violations } = await page.evaluate(async () => {
    // What is still fading in has too little contrast.
    const entering = document.getAnimations().filter(({ effect }) => effect?.getTiming().iterations === 1);
    await Promise.allSettled(entering.map(({ finished }) => finished));
    // A popup's focus guards pass the focus on at once, which a static check can't see.
    return (Reflect.get(window, "axe") as typeof axe).run({ exclude: "[data-base-ui-focus-guard]" });
  });
  return violations
    .filter(({ impact }) => impact === "serious" || impact === "critical")
    .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`))
    .filter((fault) => !NAMED_BY_PURPOSE.test(fault));
}
