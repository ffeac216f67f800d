import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openComms } from "./open-comms";

test.runIf(canHaveKeyring)("the user links people to their private contacts and reads on", async () => {
  const { page, main, comms, service, pageErrors, openSection, results } = await openComms();
  const profile = main.getByRole("region", { name: "Private person profile" });
  const button = (name: string | RegExp) => profile.getByRole("button", { name });
  async function openPerson(name: string) {
    // In the index first, then among the private contacts.
    const places = results.getByRole("button", { name });
    await places.nth(1).waitFor();
    await places.first().click();
  }
  /** Once it is no longer locked, which a key doesn't wait for. */
  async function pressEnter(name: string) {
    // A trial click waits until the button is visible, stable and enabled, but doesn't press it.
    await button(name).click({ trial: true });
    await button(name).press("Enter");
  }
  const focused = () => page.evaluate(() => document.activeElement?.textContent);
  // The second argument of such a run is the verdict, which is compared further down.
  const decisions = () => comms.runs().filter(({ args }) => args[0] === "person-contact-review");
  const linked = profile.getByText("Reviewed cloud People link · communications stay local");
  await openSection("People");

  // The same name is not enough.
  await openPerson("Ben Carter");
  await button("Review details").click();
  await profile.getByText(/^Add or review a matching verified contact point/).waitFor();
  expect(await button("Review and link").isDisabled()).toBe(true);
  await button("Create private person for review").click();
  // A verified phone that matches is what unlocks the link, which the shared name alone left
  // disabled.
  await button(/^Add verified phone 5550100200/).click();
  await button("Review and link").click();
  await linked.waitFor();
  await button("Back to list").click();

  await openPerson("Ada Moreau");
  await pressEnter("Review details");
  await pressEnter("Review and link");
  await linked.waitFor();
  const review = profile.getByRole("region", { name: "Review contact methods" });
  await review.getByText("carla@example.test", { exact: true }).waitFor();
  await button("Add to Ada Moreau").click();
  await review.waitFor({ state: "detached" });
  // The list is compared whole: adding the suggested address made one decision, and linking the
  // first person made none.
  expect(decisions().map(({ args }) => args[1])).toEqual(["accept"]);

  // Why a detail was refused stands where it was typed.
  await button("Add detail").click();
  const dialog = page.getByRole("dialog", { name: "Add detail" });
  await dialog.getByLabel("Contact detail").fill("ada@harbour.example");
  // Nothing lifts the fault before the second try, which succeeds, so it is used up by one
  // request.
  await service.fault({ path: "/api/v2/directory/people/*", method: "POST", mode: "refuse", status: 422 });
  await page.keyboard.press("Enter");
  await dialog.getByText(/^The profile change did not complete/).waitFor();
  // The detail isn't typed again: the refused dialog has to keep it for this Enter to save it.
  await dialog.getByLabel("Contact detail").press("Enter");
  await dialog.waitFor({ state: "detached" });
  await profile.getByText("ada@harbour.example").waitFor();

  await page.setViewportSize({ width: 800, height: 820 });
  await button(/^Lisbon in spring/).press("Enter");
  // The final dot in the pattern demands one more character, so the focus is on something that
  // holds more than the back button, such as the reader around it.
  await expect.poll(focused).toMatch(/Back to feeds./);
  expect(await profile.getByRole("list", { name: "Communication feeds" }).isVisible()).toBe(false);
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  // The blank scrolls.
  for (const key of ["Space", "Tab", "Enter"]) await page.keyboard.press(key);
  await expect.poll(focused).toBe("Lisbon in spring");

  await button(/^Activity timeline/).click();
  await profile.getByLabel("Filter channel").selectOption("email");
  await expect
    .poll(() => comms.runs().map(({ args }) => args.join(" ")))
    .toContainEqual(expect.stringMatching(/^person-.* --source email/));
  // Waiting for the loading text to go lets the accessibility check see the filtered list and not
  // a passing state.
  await profile.getByText("Loading person activity…").waitFor({ state: "detached" });
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  expect(pageErrors).toEqual([]);
});
