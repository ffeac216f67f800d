/*
 * Puts a fieldset with one button into the running page, focuses the button, disables the fieldset
 * and enables it again, then checks whether the button has the focus: first without, then with a
 * click elsewhere in between.
 */
import { launchApp } from "@test/support/app";
import { tempDir } from "@test/support/sandbox";
import { expect, it } from "vitest";

it("gives a control the focus back after the work that disabled it, unless the user went elsewhere", async () => {
  const { page } = await launchApp({ workspace: tempDir("harbour"), display: true });
  await page.locator("[data-view=project] h1").waitFor();
  const focused = () => page.evaluate(() => document.activeElement?.textContent);
  const setDisabled = (disabled: boolean) =>
    page.locator("fieldset").evaluate((work: HTMLFieldSetElement, disabled) => {
      work.disabled = disabled;
    }, disabled);

  for (const goesElsewhere of [false, true]) {
    await page.evaluate(() => {
      // Removing the fieldset of the first pass keeps the locator at one match.
      document.querySelector("fieldset")?.remove();
      document.body.insertAdjacentHTML("beforeend", "<fieldset><button>Save the day</button></fieldset>");
      document.querySelector<HTMLElement>("fieldset button")?.focus();
    });
    await setDisabled(true);
    // The focus must be seen to leave first, or the last check could pass without any return.
    await expect.poll(focused).not.toBe("Save the day");
    if (goesElsewhere) await page.locator("[data-view=project] h1").click();
    await setDisabled(false);
    // One case expects nothing to happen, which cannot be polled for, hence a fixed wait.
    await page.waitForTimeout(100);
    expect((await focused()) === "Save the day").toBe(!goesElsewhere);
  }
});
