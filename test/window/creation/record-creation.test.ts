/*
 * Creates and edits records through the dialogs of a signed-in travel workspace, mostly by
 * keyboard, and compares the result with what the service holds. The tests share one setup, which
 * opens sections with Enter and counts records by asking the service rather than the page. That
 * way a record made twice, or one that should have been discarded, shows up even if the page looks
 * right. Lost replies and background reloads are provoked in the middle of an entry to see that
 * the typed text and the request survive.
 */
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { launchSignedIn } from "@test/support/signed-in-app";
import { expect, test } from "vitest";

async function openWorkspace() {
  const { page, pageErrors, service } = await launchSignedIn("travel");
  const section = (name: string) =>
    page.locator("[data-sidebar]").getByRole("button", { name, exact: true }).press("Enter");
  // Names must be equal to the letter, so a name stored with a blank at its end would not be
  // counted.
  const count = async (entity: string, name: string) =>
    (await service.state()).records.filter((row) => row.entity === entity && row.values.name === name).length;
  return { service, page, pageErrors, section, count };
}

test.runIf(canHaveKeyring)("a client is created once by keyboard, though the reply is lost", async () => {
  const { service, page, pageErrors, section, count } = await openWorkspace();
  const { keyboard } = page;
  const dialog = page.getByRole("dialog", { name: "Add Client" });

  await section("Clients");
  await page.getByRole("button", { name: "Add Client" }).press("Enter");
  await dialog.waitFor();
  // Two cells of a spreadsheet. What is typed behind them keeps its blank until it is saved.
  await keyboard.insertText("\u202aOkafor\tfam\t");
  // The direction mark and the last tab vanish and the inner tab becomes a blank, which gives
  // "Okafor fam". Typing "ily " then makes "Okafor family ".
  await keyboard.type("ily ");
  expect(await seriousAccessibilityFaults(page)).toEqual([]);

  // The workspace is read anew behind the dialog.
  await service.set({ workspaceName: "Renamed Travel" });
  // The window had the focus all along, so the event is sent by hand. The new name in the sidebar
  // proves that the reload is over before the field is looked at.
  await page.evaluate(() => window.dispatchEvent(new Event("focus")));
  await page.locator("[data-sidebar]").getByText("Renamed Travel").first().waitFor();
  expect(await dialog.getByRole("textbox", { name: "Name", exact: true }).inputValue()).toBe(
    "Okafor family ",
  );

  // The service carries out the request and then drops the reply, so the page can't know whether
  // the client exists.
  await service.fault({ path: "/create", mode: "drop-after" });
  await keyboard.press("Enter");
  await dialog.getByText("This request is saved.").waitFor();
  await keyboard.press("Escape");
  await dialog.waitFor({ state: "detached" });
  await page.getByRole("button", { name: "Resume setup: Okafor family" }).press("Enter");
  // The next Enter goes to whatever has the focus, so the test waits until that is the resume
  // button.
  await dialog.locator("button:focus", { hasText: "Resume saved request" }).waitFor();
  await keyboard.press("Enter");
  await page.getByRole("heading", { name: "Okafor family" }).waitFor();
  // The resumed request must be recognised as the same one; a second creation would make this 2.
  expect(await count("client", "Okafor family")).toBe(1);
  expect(pageErrors).toEqual([]);
});

test.runIf(canHaveKeyring)("an hourly rate that may be a thousand times as much is not saved", async () => {
  const { page, section, service } = await openWorkspace();
  await section("Trips");
  await page
    .getByRole("main")
    .getByRole("button", { name: /^Rivera family · Kyoto/ })
    .click();
  await page.getByRole("button", { name: "Edit", exact: true }).click();
  const dialog = page.getByRole("dialog");
  const rate = dialog.getByLabel("Hourly rate");
  const refusal = dialog.getByText("Enter an amount above 0");
  // "1.250" reads as 1.25 or as 1250, depending on the country, so neither is assumed.
  await rate.fill("1.250");
  await refusal.waitFor();
  // Enter and the button are both tried, and the refusal must outlast both.
  await rate.press("Enter");
  await dialog.getByRole("button", { name: "Save changes" }).click();
  expect(await refusal.isVisible()).toBe(true);
  await rate.fill("1250");
  await refusal.waitFor({ state: "detached" });
  await rate.press("Enter");
  await dialog.waitFor({ state: "detached" });
  const { records } = await service.state();
  // The service holds a number, not the typed text.
  expect(records.find(({ entity }) => entity === "trip")?.values.hourly_rate).toBe(1250);
});

test.runIf(canHaveKeyring)("a place is found, or created, above the dialog that asks for it", async () => {
  const { page, pageErrors, section, count } = await openWorkspace();
  const { keyboard } = page;
  await section("Places");
  await page.getByRole("button", { name: "Add Place" }).press("Enter");
  const parent = page.getByRole("combobox", { name: "Parent" });
  const name = page.getByRole("textbox", { name: "Name", exact: true });
  await name.waitFor();
  await keyboard.type("Gion");
  await parent.focus();
  await keyboard.type("kyo");
  await page.getByRole("option", { name: /Kyoto/ }).waitFor();
  expect(await name.inputValue()).toBe("Gion");
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await keyboard.press("ArrowDown");
  await keyboard.press("Enter");
  expect(await parent.inputValue()).toBe("Kyoto");

  // Typing after a choice starts a new search; the message shows that "Kyoto" isn't left in front
  // of the word.
  await keyboard.type("Naoshima");
  await page.getByText("No matches for “Naoshima”.").waitFor();
  await page.getByRole("button", { name: "Create new destination" }).click();
  // Locators are looked up anew at each use, so `name` now finds the upper dialog's field, which
  // has taken over the searched word, and not the one that holds "Gion".
  await expect.poll(() => name.inputValue()).toBe("Naoshima");
  // Enter must reach the upper dialog, so the focus is awaited first.
  await expect.poll(() => name.evaluate((field) => field === document.activeElement)).toBe(true);
  await keyboard.press("Enter");
  await expect.poll(() => parent.inputValue()).toBe("Naoshima");
  // The list takes the first Escape, the dialog the second.
  await parent.press("ArrowDown");
  await page.getByRole("listbox").waitFor();
  await keyboard.press("Escape");
  expect(await parent.inputValue()).toBe("Naoshima");
  await keyboard.press("Escape");
  await page.getByRole("button", { name: "Discard changes" }).click();
  await parent.waitFor({ state: "detached" });
  // Naoshima was saved by its own dialog and stays, although the place that asked for it was
  // discarded.
  expect([await count("place", "Naoshima"), await count("place", "Gion")]).toEqual([1, 0]);
  expect(pageErrors).toEqual([]);
});
