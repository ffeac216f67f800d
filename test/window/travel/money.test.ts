/*
 * Follows money from a payment to the charge it settles, and a trip from its due charge to the
 * archive. The first test confirms a payment whose answer is lost, resumes it, allocates part of
 * the charge and compares the amounts shown with those sent. The second starts from what is due on
 * the home page, then searches, archives and reopens another trip. Each test opens its own trip
 * page, but within a test the order matters, because the remaining amounts and row counts depend
 * on the steps before.
 */
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openTrip } from "./open-trip";

test.runIf(canHaveKeyring)(
  "a payment in a currency of three decimals is confirmed once, though the answer got lost, and allocated",
  async () => {
    const { service, page, pageErrors, main, button } = await openTrip();
    // Takes in commands of any action, so an unexpected extra one shows up in the comparison
    // below.
    const sent = async () => (await service.log()).filter(({ path }) => path.endsWith("/workspace-command"));
    const dialog = page.getByRole("dialog");
    const dinner = main.getByRole("row", { name: /^Dinner above the harbour/ });
    const deposit = main.getByRole("row", { name: /^Dinner deposit/ });
    await button("Finance").click();
    await dinner.getByText("KWD 61.250 remaining").waitFor();

    await deposit.getByRole("button", { name: "Confirm recorded payment" }).press("Enter");
    await dialog.getByLabel("External reference or evidence").fill("Statement of June");
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    // What the view reads meanwhile can't be used, and takes nothing of what was typed.
    await service.fault({ path: "/workspace-read", mode: "garbage" });
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    await dinner.waitFor({ state: "hidden" });
    await service.fault({ path: "/workspace-command", mode: "drop-after" });
    await page.keyboard.press("Enter");
    await dialog.getByText(/Your request will not be silently resubmitted/).waitFor();
    expect(await dialog.getByLabel("External reference or evidence").inputValue()).toBe("Statement of June");
    await page.keyboard.press("Escape");
    await button("Resume request").press("Enter");
    await button("Resume request").waitFor({ state: "detached" });
    await deposit.getByText("Confirmed", { exact: true }).waitFor();
    // The lost request and the resumed one must be the same, down to the revision if the body has
    // one, and nothing else may have been sent. A changed body would make the second a new request
    // rather than a repeat.
    const [first, second, ...more] = await sent();
    expect(second?.body).toEqual(first?.body);
    expect(more).toEqual([]);

    await deposit.getByRole("button", { name: "Allocate payment" }).click();
    await dialog.getByLabel("Charge").selectOption("Dinner above the harbour");
    const amount = dialog.getByLabel("Amount");
    const save = dialog.getByRole("button", { name: "Save record" });
    // Choosing the charge isn't enough to save. Once an amount is filled in, the button can be
    // pressed, and it is left to the field to refuse a wrong one.
    expect(await save.isDisabled()).toBe(true);
    await amount.fill("20.1255");
    await save.click();
    // A fourth decimal doesn't fit the step of a currency with three, so 20.1255 is refused and
    // 20.125 is taken. What remains is 61.250 - 20.125 = 41.125, and the amount sent is 20125.
    expect(await amount.evaluate((input: HTMLInputElement) => input.validity.stepMismatch)).toBe(true);
    await amount.fill("20.125");
    await save.click();
    await dinner.getByText("KWD 41.125 remaining").waitFor();
    expect((await sent()).at(-1)?.body).toMatchObject({ values: { amount_minor: 20_125, invoice_id: null } });

    await button("Budget").click();
    await main.getByRole("row", { name: /^Our work · Agency fees/ }).waitFor();

    // The page of an invoice says the same as the list.
    await button("Invoices").click();
    const paid = main.getByRole("row", { name: /^2026-103 · paid/ });
    await paid.getByRole("button", { name: "Details" }).click();
    await main.getByRole("heading", { name: "2026-103" }).waitFor();
    // The status must stand in two places on the page. It is polled because the heading may be
    // there before both are.
    await expect.poll(() => main.getByText("paid", { exact: true }).count()).toBe(2);
    expect(pageErrors).toEqual([]);
  },
);

test.runIf(canHaveKeyring)(
  "what is due leads to its trip, and a trip is put away and found again",
  async () => {
    const { page, pageErrors, main, button } = await openTrip();
    const section = (name: string) =>
      page.locator("[data-sidebar]").getByRole("button", { name, exact: true }).click();
    await section("Home");
    await button("Valley Lodge").press("Enter");
    await main.getByRole("heading", { name: "Tracked charges" }).waitFor();
    await main.getByText(/^Due \d{4}-\d{2}-\d{2} · Still due to supplier: /).waitFor();

    await section("Trips");
    // The date comes from the row itself, so the test doesn't depend on the day it runs. Without a
    // match it is empty, and the search below then fails, as an empty search leaves more than one
    // trip.
    const [startDate = ""] =
      (await main.getByRole("row", { name: /Naples/ }).innerText()).match(/\d{4}-\d{2}-\d{2}/) ?? [];
    await main.getByText("Archive and find earlier trips").click();
    const search = main.getByRole("searchbox", { name: "Search active and archived trips" });
    const archive = button("Archive trip");
    for (const wanted of [startDate, "NAPLES"]) {
      // Clearing the search must bring back several trips first. Otherwise the second round could
      // pass on the single row left from the first. Upper case in the second term shows that the
      // search ignores case.
      await search.fill("");
      await expect.poll(() => archive.count()).toBeGreaterThan(1);
      await search.fill(wanted);
      await expect.poll(() => archive.count()).toBe(1);
    }
    // The click needs exactly one match, which the loop has just made sure of, so it can't archive
    // a different trip.
    await archive.click();
    await page.getByRole("dialog").getByLabel("Reason").fill("Cancelled by the client");
    await page.keyboard.press("Enter");
    await button("Restore trip").waitFor();
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    await main
      .getByRole("button", { name: /Naples/ })
      .last()
      .click();
    await main.getByText("Archived", { exact: true }).waitFor();
    expect(pageErrors).toEqual([]);
  },
);
