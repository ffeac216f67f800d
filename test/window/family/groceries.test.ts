/*
 * Drives the groceries area twice: once from choosing a folder to an accepted week, and once with
 * the stored plan changed behind the page's back. Both tests start from openGroceries, which ends
 * on the weekly proposal and hands out the shared helpers. What the page shows is checked by role
 * and label, what reached the service by its log and stored state. The steps build on one another,
 * so moving one changes what the later ones find.
 */
import { writeHouseholdFolder } from "@test/family/household-folder";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { openHousehold } from "./open-household";

async function openGroceries() {
  const household = await openHousehold();
  const { main, sidebar, service } = household;
  // With a string the whole name must match, so "Add" does not also find "Add Honey". For a
  // pattern such as /^Remove / the exact option has no effect.
  const button = (name: string | RegExp) => main.getByRole("button", { name, exact: true });
  async function showArea() {
    const entry = sidebar.getByRole("button", { name: "Groceries", exact: true });
    // The group is clicked only when it hides the entry, since a click on a group that is already
    // open could fold it.
    if (!(await entry.isVisible())) await sidebar.getByText("Home & belongings").click();
    await entry.click();
  }
  await showArea();
  await button("Open weekly proposal").press("Enter");
  // Reads the log anew at each call and gives the command types in log order. Comparing the whole
  // list therefore also catches a command too many.
  const commands = async () =>
    (await service.log())
      .filter(({ path }) => path.endsWith("/groceries/command"))
      .map(({ body }) => (body as { type: string }).type);
  return { ...household, button, showArea, commands };
}

test.runIf(canHaveKeyring)("a week goes from a household's folder to an accepted plan", async () => {
  const { page, pageErrors, main, button, sidebar, showArea, fileDialog, commands } = await openGroceries();
  const folder = tempDir("household");
  writeHouseholdFolder(folder);
  await button("Select Hearthfile folder").click();
  // No folder has been set as the answer yet. Once the button can be used again the first attempt
  // is over, and it must have sent no command.
  await expect.poll(fileDialog.calls).toHaveLength(1);
  await button("Select Hearthfile folder").and(main.locator(":enabled")).waitFor();
  expect(await commands()).toEqual([]);
  fileDialog.answerWith({ stdout: folder });
  await button("Select Hearthfile folder").press("Enter");
  await main.getByText(/^Source snapshot/).waitFor();

  await button("Create the year ahead").click();
  const people = main.getByLabel("Household people");
  // With the field empty the estimate must fall to $0.00. The keys then come one by one, so the
  // field reads 1 before it reads 12, and for twelve people Milk must stand at 3.
  await people.fill("");
  await main.getByText("Known item estimate · $0.00").waitFor();
  await people.pressSequentially("12");
  await main.getByLabel("Quantity for Milk").waitFor();
  expect(await main.getByLabel("Quantity for Milk").inputValue()).toBe("3");

  await main.getByLabel("Quantity for Milk").press("ControlOrMeta+a");
  await page.keyboard.type("1.25");
  // On its way to 1.25 the field holds "1." for a moment. A field that rewrote its text at each
  // key could lose the point there.
  expect(await main.getByLabel("Quantity for Milk").inputValue()).toBe("1.25");
  // What is no number changes nothing.
  await page.keyboard.press("Tab");
  await main.getByLabel("Quantity for Milk").press("ControlOrMeta+a");
  await page.keyboard.type("1/2");
  await page.keyboard.press("Tab");
  expect(await main.getByLabel("Quantity for Milk").inputValue()).toBe("1.25");
  await main.getByLabel("Food group for Milk").focus();
  await main.getByLabel("Food group for Milk").selectOption("Treats");
  // A new food group can make the page draw the row in another place, and the focus must still be
  // on the same field afterwards.
  await expect.poll(() => page.evaluate(() => document.activeElement?.ariaLabel)).toBe("Food group for Milk");
  await button("Add Honey").click();
  // Honey is on the list now, and a disabled button keeps it from being added twice.
  expect(await button("Add Honey").isDisabled()).toBe(true);
  // The next grocery can be typed at once.
  await main.getByLabel("Add or swap an item").fill("Rye bread");
  await button("Add").click();
  await page.keyboard.type("Figs");
  await page.keyboard.press("Enter");
  await main.getByLabel("Quantity for Figs").waitFor();
  const removals = button(/^Remove /);
  const items = await removals.count();
  // The next row comes under the pointer.
  await removals.first().dblclick();
  // From ten rows nine must remain, not eight: the second click of the pair may not remove the row
  // that moved up.
  expect(await removals.count()).toBe(items - 1);
  // A key that scrolls changes nothing on the list.
  const groups = () =>
    main.locator("[data-item]").evaluateAll((lists) => lists.map((list) => "value" in list && list.value));
  // ArrowDown can pick another option when a select has the focus, so comparing the values shows
  // whether the removal left the focus on a neighbour's food group.
  const grouped = await groups();
  await page.keyboard.press("ArrowDown");
  expect(await groups()).toEqual(grouped);
  expect(await button("Next week").isDisabled()).toBe(true);
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  // The bar at the foot hides nothing that the keyboard reaches.
  const inSight = await main.getByLabel(/^Quantity for /).evaluateAll((fields) =>
    fields.map((field) => {
      field.focus();
      const { x, y, width, height } = field.getBoundingClientRect();
      // Tests the middle of the field: at x 100, y 200 and a size of 80 by 30 that is the point
      // 140, 215. The topmost element there must be the field itself. A point outside the window
      // gives null, so a field that was not scrolled into view fails too.
      return document.elementFromPoint(x + width / 2, y + height / 2) === field;
    }),
  );
  expect(inSight).not.toContain(false);

  await button("Accept weekly plan").press("Enter");
  await main.getByText("Accepted · v1", { exact: true }).waitFor();
  // Nobody has pressed "Save draft" so far, yet save-week stands before accept-week: accepting
  // must store the pending edits first. The typing and the refused "1/2" add no commands of their
  // own.
  expect(await commands()).toEqual(["sources", "initialize", "save-week", "accept-week"]);

  const shown = main.getByRole("heading", { level: 2, name: " — " });
  const thisWeek = await shown.innerText();
  await button("Next week").click();
  const planned = await shown.innerText();
  await button("Past").click();
  await main.getByLabel("Week", { exact: true }).fill("2020-01-05");
  await button("This Week").click();
  // The first press only leaves the past and returns to the week that was being planned. It takes
  // a second one to reach the current week.
  expect(await shown.innerText()).toBe(planned);
  await button("This Week").click();
  expect(await shown.innerText()).toBe(thisWeek);

  await main.getByText("Quick stock check").click();
  // It is there once the form is, while the list has fields for names of its own.
  await main.getByLabel("Unit", { exact: true }).fill("US gallon");
  await main.getByLabel("Item name", { exact: true }).last().fill("Milk");
  await page.keyboard.press("Enter");
  await main.getByText("Changes to review").waitFor();
  // The form was sent without an amount, so the line reads Unknown and not zero.
  await main.getByText("Milk · Unknown US gallon").waitFor();
  await main.getByLabel(/^Notes for this week/).fill("Ask for the cake");
  await button("Save draft").last().click();
  await button("Next week").and(main.locator(":enabled")).waitFor();
  // If the save put the focus on this button, the next Enter would accept the week unasked.
  expect(await button("Accept weekly plan").evaluate((next) => next === document.activeElement)).toBe(false);

  // The household's records say the same of the week.
  await sidebar.getByRole("button", { name: "Home", exact: true }).click();
  await main.getByText(/ · Changes to review$/).waitFor();
  await showArea();
  await main.getByText("Changes to review").and(main.locator(":visible")).waitFor();
  await button("Previous family week").click();
  await button("Open weekly proposal").click();
  await button("Select Hearthfile folder").waitFor();
  await main.getByText("No grocery outline for this week yet.").waitFor();
  expect(pageErrors).toEqual([]);
});

test.runIf(canHaveKeyring)("a plan changed elsewhere takes nothing from the unsaved one", async () => {
  const { page, main, button, sidebar, showArea, service, process, fileDialog } = await openGroceries();
  await button("Create the year ahead").click();
  await main.getByLabel(/^Notes for this week/).fill("Twelve on Saturday");

  const token = await service.signIn();
  const stored = async () =>
    (await (await service.send("/api/v1/oru/zol/groceries", undefined, token)).json()).state;
  // Reads the stored revision just before each command, so the command names the current one. At
  // revision 4 the request id is "elsewhere 4". Any status but 200 stops the test here, before a
  // change that never happened could be taken for a conflict.
  async function changeElsewhere(command: object) {
    const { revision: expected } = await stored();
    const change = { ...command, expected, requestId: `elsewhere ${expected}` };
    expect((await service.send("/api/v1/oru/zol/groceries/command", change, token)).status).toBe(200);
  }
  // Changing the stored plan between the page's edit and its save is what makes the save below
  // come back as a conflict.
  await changeElsewhere({ type: "initialize", start: "2030-01-01" });
  await button("Save draft").last().press("Enter");
  await main
    .getByRole("alert")
    .getByText(/^The plan changed elsewhere/)
    .waitFor();
  await main.getByText("Quick stock check").scrollIntoViewIfNeeded();

  await sidebar.getByRole("button", { name: "Home", exact: true }).click();
  await main.getByText("Family command center").waitFor();
  await showArea();
  await button("Next family week").click();
  await button("Open weekly proposal").click();
  expect(await main.getByLabel(/^Notes for this week/).inputValue()).toBe("Twelve on Saturday");
  const shown = main.getByRole("heading", { level: 2, name: " — " });
  const before = await shown.innerText();
  // It is not the week that was asked for, which nobody could tell further down.
  expect(await shown.evaluate((head) => head.getBoundingClientRect().top)).toBeGreaterThan(0);
  await button("Discard edits").press("Enter");
  await page.getByRole("button", { name: "Discard changes" }).press("Enter");
  await expect.poll(() => shown.innerText()).not.toBe(before);
  await button("Reload").click();
  await main.getByRole("alert").waitFor({ state: "detached" });
  // When a focused element is removed the focus falls to the body, and keyboard users lose their
  // place. Reload must leave it on something else.
  expect(await page.evaluate(() => document.activeElement !== document.body)).toBe(true);

  // Whoever goes shopping with a list that was left open sees what is on it by now.
  const [week] = (await shown.innerText()).split(" — ");
  // The part of the heading before the dash must equal a stored start: "2030-01-06 — 2030-01-12"
  // would give "2030-01-06". The rest of the draft is sent back as it was, so only the notes
  // differ.
  const { draft } = (await stored()).weeks.find(({ start }: { start: string }) => start === week);
  await changeElsewhere({ type: "save-week", week, draft: { ...draft, notes: "Fourteen on Sunday" } });
  await page.evaluate(() => window.dispatchEvent(new Event("focus")));
  await expect.poll(() => main.getByLabel(/^Notes for this week/).inputValue()).toBe("Fourteen on Sunday");

  await main.getByLabel(/^Notes for this week/).fill("Not saved yet");
  // Without a valid sign-in the save fails and the notes stay unsaved, which is why the app has
  // something to ask about when it is told to end.
  await service.revoke();
  await button("Save draft").last().click();
  await main.getByRole("alert").getByRole("button", { name: "Sign in again" }).waitFor();
  process.kill("SIGTERM");
  await expect.poll(() => fileDialog.calls().join()).toContain("Discard unsaved changes to Groceries?");
  fileDialog.answerWith({ exitCode: 0 });
});
