/*
 * Works through the panel as a user would, in one long test: suggestions and reminders by keyboard
 * in a narrow window, then tasks, people, topics and connections in a wide one. The steps build on
 * each other, since the counts in the button names, such as "Suggestions · 4" becoming 3, follow
 * from the decisions before. After many steps it also checks where the focus went.
 */
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openComms } from "./open-comms";

test.runIf(canHaveKeyring)("the user decides on suggestions, people and topics", async () => {
  const { page, main, comms, pageErrors, openSection, results, reader } = await openComms();
  const button = (name: string | RegExp) => main.getByRole("button", { name });
  const row = (name: string | RegExp) => results.getByRole("button", { name });
  const focused = () => page.evaluate(() => document.activeElement?.textContent);

  // By keyboard, where the list and the item share one pane.
  await page.setViewportSize({ width: 800, height: 820 });
  await button("Suggestions · 4").press("Enter");
  await row(/^Follow up · Ben/).press("Enter");
  // The pattern asks for one more character after "Back to list", so an element with just these
  // words doesn't match.
  await expect.poll(focused).toMatch(/^Back to list./);
  // The blank scrolls.
  for (const key of ["Space", "Tab", "Enter"]) await page.keyboard.press(key);
  // Going back must put the focus on the row that was opened, not at the start of the list.
  await expect.poll(focused).toMatch(/^Follow up · Ben/);
  await page.keyboard.press("Enter");
  await reader.getByText("Could you send the dates").waitFor();
  await button("Open conversation").press("Enter");
  await button("Back to feeds").waitFor();
  for (const key of ["Tab", "Enter"]) await page.keyboard.press(key);
  await expect.poll(focused).toMatch(/^Back to list./);
  await button("Add to my work").press("Enter");
  await button("Suggestions · 3").waitFor();
  // The row that had been opened is gone with the decision, so the focus has to move on to another
  // one.
  await expect.poll(focused).toMatch(/^Reply · /);
  await button("To do · 4").press("Enter");
  await row(/^Follow up · Ben/).press("Enter");
  await button("Remind me").press("Enter");
  expect(await button("Save").isDisabled()).toBe(true);
  const day = reader.getByLabel("Reminder date");
  await day.fill("2020-01-31");
  // A reminder can't lie in the past, and the field itself must report such a day as invalid.
  expect(await day.evaluate((field: HTMLInputElement) => field.checkValidity())).toBe(false);
  await day.fill("2999-01-31");
  await page.keyboard.press("Enter");
  await button("Later · 3").waitFor();

  // What is being saved moves no row away from under the pointer.
  await page.setViewportSize({ width: 1280, height: 820 });
  await button(/^To do · /).click();
  await row(/^Decide · /).click();
  // Notes the top of the first row now and after each change to the list. The handle keeps the set
  // alive in the page while the test goes on. A row that moved from 120 to 164 would leave two
  // values, and an emptied list would add undefined.
  const tops = await results.evaluateHandle((list) => {
    const seen = new Set<number | undefined>();
    const look = () => seen.add(list.querySelector("li")?.getBoundingClientRect().top);
    look();
    new MutationObserver(look).observe(list, { childList: true, subtree: true });
    return seen;
  });
  await reader.getByRole("button", { name: "Done", exact: true }).click();
  await row(/^Decide · /).waitFor({ state: "detached" });
  // Read only after the finished row is gone, so that its removal is among the changes looked at.
  expect(await tops.evaluate(({ size }) => size)).toBe(1);

  await button("Allow Gmail AI classification").click();
  await main.getByText("Gmail AI classification allowed.").waitFor();
  await button("Revoke Gmail AI classification").click();
  await button("Allow Gmail AI classification").waitFor();

  await openSection("People");
  await button("People to review").click();
  await row("Carla Ruiz").click();
  // Blanks alone are no name, so the button must stay disabled.
  await reader.getByLabel("Name", { exact: true }).fill("  ");
  expect(await button("Verify contact and add person").isDisabled()).toBe(true);
  await reader.getByLabel("Name", { exact: true }).fill("Carla Ruiz");
  await page.keyboard.press("Enter");
  await results.getByText(/^Nothing in this view yet/).waitFor();
  await button("Show directory").click();
  await row("Carla Ruiz").waitFor();

  await openSection("Projects & topics");
  // The second click of a double click must neither close the form nor take the focus from it, as
  // the name is typed without choosing a field.
  await button("Create topic").dblclick();
  await page.keyboard.type("Garden house");
  await main.getByLabel("Topic type").selectOption("property");
  await button("Save").click();
  await row("Garden house").waitFor();
  await button("Review topic suggestions").click();
  await row("New kitchen").click();
  await button("Accept link").click();
  await row("New kitchen").waitFor({ state: "detached" });
  expect(await seriousAccessibilityFaults(page)).toEqual([]);

  // Makes the next refresh of the index end with exit code 1, which the page has to report in
  // words.
  comms.answer("index refresh", { exit: 1 });
  await button("Refresh sources").click();
  await main.getByText("Refresh failed or timed out. Check comms doctor locally.").waitFor();
  await button(/^Connections · 3 need attention/).click();
  const source = main.getByRole("region", { name: "Personal Gmail" });
  await source.getByText("reconnect required · fresh · failed").waitFor();
  // This source asks for a reconnection, yet no "Open setup" button may be offered for it.
  expect(await source.getByRole("button", { name: "Open setup" }).count()).toBe(0);
  await button("Check access from Oru").click();
  await main
    .getByText(/^Oru check: /)
    .first()
    .waitFor();
  expect(pageErrors).toEqual([]);
});
