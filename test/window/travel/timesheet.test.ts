/*
 * Works the time entries of a trip from two ends: a timer whose time is billed, and a week table
 * whose typed hours must not get lost. Both tests start in the opened timesheet and read the
 * commands the service logged to see what was really sent. The second test is one long sequence;
 * its cells, its drafts and the positions it picks from the log depend on the steps before, so a
 * step that sends or empties something shifts what follows. Focus events stand in for a return to
 * the window and bring on a new read.
 */
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openTrip } from "./open-trip";

async function openTimesheet() {
  const trip = await openTrip();
  const { service, page, button } = trip;
  await button("Finance").click();
  await button("Time entries").click();
  await button("Enter time").waitFor();
  // Reads the whole log anew at each call and returns commands of every action, so callers pick by
  // action or by position.
  const writes = async () =>
    (await service.log())
      .filter(({ path }) => path.endsWith("/workspace-command"))
      .map(({ body }) => body as { action: string; requestId: string; values: Record<string, unknown> });
  return { ...trip, writes, dialog: page.getByRole("dialog") };
}

test.runIf(canHaveKeyring)(
  "a timer's time is billed with other hours, once, though the answer got lost",
  async () => {
    const { service, page, pageErrors, main, button, writes, dialog } = await openTimesheet();
    await button("Start timer").press("Enter");
    await dialog.getByLabel("Activity").selectOption("Research");
    await dialog.getByRole("button", { name: "Save record" }).press("Enter");
    await main.getByRole("timer").getByText("0:00:02").waitFor();
    // Its button has gone, and the keyboard goes on beside it.
    await button("Stop timer").and(page.locator(":focus")).press("Enter");
    await dialog.getByRole("button", { name: "Save record" }).click();
    await button("Start timer").waitFor();

    // It is called like its trip until it is named.
    await button("Review elapsed time").first().press("Enter");
    await page.keyboard.type("Booking seats");
    // 47.2 minutes is 47 minutes and 12 seconds; the fraction is kept here and rounded on the
    // bill.
    expect(await dialog.getByLabel("Minutes").inputValue()).toBe("47.2");
    await dialog.getByLabel("Classification").selectOption("Hourly billable");
    await dialog.getByLabel("Hourly billing rate").fill("95.50");
    await page.keyboard.press("Enter");
    await main.getByRole("checkbox", { name: "Booking seats" }).press("Space");
    await main.getByRole("checkbox", { name: "Comparing trains" }).click();
    await button("Review 2 selected entries").click();

    await dialog.getByLabel("Rounding").selectOption("6 Minutes");
    const line = dialog.getByRole("row", { name: /^Booking seats/ });
    // 47.20 minutes goes up to a multiple of 6, which is 48; 48 of 60 minutes at 95.50 an hour
    // makes 76.40.
    expect(await line.getByRole("cell").allInnerTexts()).toEqual(["47.20", "48", "€76.40"]);
    await dialog.getByLabel("Description").fill("Trains");
    await dialog.getByLabel("Payer").fill("Rivera family");
    await dialog.getByLabel("Agreement or terms evidence").fill("Terms of service");
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    await service.fault({ path: "/workspace-command", mode: "drop-after" });
    await page.keyboard.press("Enter");
    await dialog.getByText(/Your request will not be silently resubmitted/).waitFor();
    await page.keyboard.press("Escape");
    await button("Resume request").press("Enter");
    await button("Resume request").waitFor({ state: "detached" });
    await main.getByRole("checkbox", { name: "Booking seats" }).waitFor({ state: "detached" });
    expect(await button("Review 0 selected entries").isDisabled()).toBe(true);
    const [bill, resumed, ...more] = (await writes()).filter(({ action }) => action === "bill-time");
    expect(bill?.values).toMatchObject({ rounding_minutes: 6, payee: "Example Travel" });
    // Two equal bodies, request id included, and no third: the resume repeats the lost request.
    expect([resumed, more]).toEqual([bill, []]);
    expect(pageErrors).toEqual([]);
  },
);

test.runIf(canHaveKeyring)(
  "the hours typed for a week outlast a look elsewhere, a failed read and other changes to the timesheet",
  async () => {
    const { service, page, pageErrors, main, button, writes, dialog } = await openTimesheet();
    await button("Week").click();
    const cell = main.locator("td input:enabled").first();
    await cell.click();
    await page.keyboard.type("90 min");
    // A length with a unit is turned into hours: 90 / 60 = 1.5.
    expect(await cell.inputValue()).toBe("1.5");
    // Typed into the wrong day, and taken back: that holds up nothing.
    await main.locator("td input:enabled").nth(1).fill("2");
    await main.locator("td input:enabled").nth(1).fill("");
    expect(await button("Review weekly changes").isEnabled()).toBe(true);
    // Nobody reads a fraction or a time as a number, nor leaves it out.
    const time = main.locator("td input:enabled").nth(2);
    // Either typing keeps the review from opening and puts the focus on its field, so whoever
    // typed it sees what to correct.
    for (const typed of ["1/4", "0:15"]) {
      await time.fill("");
      await time.pressSequentially(typed);
      await button("Review weekly changes").click();
      expect(await time.evaluate((field) => field === document.activeElement)).toBe(true);
      expect(await dialog.count()).toBe(0);
    }
    // Also when nothing else is typed.
    await cell.fill("");
    await button("Review weekly changes").click();
    expect(await time.evaluate((field) => field === document.activeElement)).toBe(true);
    await time.fill("");
    // With the typed cells empty there is nothing to review, so the button is off; while an
    // unreadable entry remained, it could be pressed and led there.
    expect(await button("Review weekly changes").isDisabled()).toBe(true);
    await cell.fill("1.5");
    await main.getByRole("columnheader").getByRole("button").last().click();
    await button("Plan").click();
    await button("Finance").click();
    await button("Time entries").click();
    await button("Week").click();
    expect(await cell.inputValue()).toBe("1.5");
    // The first focus event meets the refused read and the table goes; the second reads again and
    // must bring the typed 1.5 back with it.
    await service.fault({ path: "/workspace-read", mode: "refuse", status: 400 });
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    await cell.waitFor({ state: "hidden" });
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    await cell.waitFor();
    expect(await cell.inputValue()).toBe("1.5");

    // So does a form that is open while the record model changes.
    await button("Enter time").click();
    await dialog.getByLabel("Description").fill("Calling the lodge");
    const reads = async () =>
      (await service.log()).filter(({ path }) => path.endsWith("/workspace-read")).length;
    // Counted before the model changes, so the poll below proves that a new read has reached the
    // service before the form is checked.
    const before = await reads();
    await service.set({ model: { label: "Renamed agency" } });
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    await expect.poll(reads).toBeGreaterThan(before);
    await cell.waitFor();
    expect(await dialog.getByLabel("Description").inputValue()).toBe("Calling the lodge");
    await page.keyboard.press("Escape");
    await page.getByRole("button", { name: "Discard changes" }).click();
    expect(await cell.inputValue()).toBe("1.5");
    expect(await seriousAccessibilityFaults(page)).toEqual([]);

    // The same work on the same day is entered in another way: the week doesn't write over that.
    const other = main.locator("td input:enabled").nth(1);
    await other.fill("3");
    const label = (await other.getAttribute("aria-label")) ?? "";
    // The cell's label names its activity and day, and both go into the form, so the entry lands
    // on the very cell where 3 is typed. The greedy first group splits at the last " on ", which
    // keeps an activity containing that word whole.
    const [, activity = "", date = ""] = /^Hours for (.+) on (.+)$/.exec(label) ?? [];
    await button("Enter time").click();
    await dialog.getByLabel("Description").fill("Calling the lodge");
    await dialog.getByLabel("Date").fill(date);
    await dialog.getByLabel("Minutes").fill("47");
    await dialog.getByLabel("Activity").selectOption(activity);
    await dialog.getByRole("button", { name: "Save record" }).click();
    await dialog.waitFor({ state: "detached" });
    const save = dialog.getByRole("button", { name: "Save changes" });
    await button("Review weekly changes").press("Enter");
    await dialog.getByText(/· 1\.50 Hours$/).waitFor();
    await save.click();
    // The 47 minutes entered through the form are 0.78 hours (47 / 60), and they stand against the
    // typed 3.
    await dialog.getByText(`Changed meanwhile: ${label}: 0.78 ← 3`).waitFor();
    await save.click();
    await dialog.waitFor({ state: "detached" });
    expect(await button("Review weekly changes").isDisabled()).toBe(true);
    await expect.poll(() => cell.inputValue()).toBe("1.5");
    expect(await other.inputValue()).toBe("0.78");
    // The skipped first write is the entry from the form. The refused save carried both cells, the
    // next one just the 1.5 hours, 5,400 seconds; toMatchObject wants arrays of equal length, so
    // the 3 can't be in it.
    const [, refused, saved, ...more] = await writes();
    expect(refused?.values.entries).toHaveLength(2);
    expect(saved?.values).toMatchObject({ entries: [{ duration_seconds: 5400 }] });
    expect(more).toEqual([]);

    // Any other entry doesn't hold the week up.
    await main.locator("td input:enabled").nth(2).fill("2");
    await button("Start timer").click();
    await dialog.getByRole("button", { name: "Save record" }).click();
    await main.getByRole("timer").waitFor();
    await button("Review weekly changes").click();
    await save.click();
    await dialog.waitFor({ state: "detached" });
    // Skips the three writes accounted for above. What follows is the timer's own write and then
    // two week commands with the same values, though save was clicked once.
    const [timer, stopped, sent] = (await writes()).slice(3);
    expect(timer?.action).not.toBe("save-week");
    expect(sent?.values).toEqual(stopped?.values);

    // The keys of a table lead to the same day of another row, and leave the hours alone.
    const column = main.locator("td:nth-child(2) input:enabled");
    await column.first().fill("1");
    // Traced: down to the second row, 2 there, up, 3 over the 1, Enter down again, 4 over the 2.
    // Digits replace what stands in the cell; appended, they would give 13 and 24.
    for (const key of ["ArrowDown", "2", "ArrowUp", "3", "Enter", "4"]) await page.keyboard.press(key);
    expect([await column.first().inputValue(), await column.nth(1).inputValue()]).toEqual(["3", "4"]);

    // Whoever types last week's hours finds them again, though another week has begun.
    await column.first().fill("");
    await column.nth(1).fill("");
    const shownDay = main.getByLabel("Date", { exact: true });
    await shownDay.fill("2026-02-02");
    await button("Add row").click();
    await cell.fill("6");
    await button("Plan").click();
    await button("Finance").click();
    await button("Time entries").click();
    await button("Week").click();
    expect([await shownDay.inputValue(), await cell.inputValue()]).toEqual(["2026-02-02", "6"]);
    await button("Review weekly changes").click();
    await save.click();
    await dialog.waitFor({ state: "detached" });
    // The chosen week is held while its hours are unsaved; once they are saved, the table leaves
    // it.
    await expect.poll(() => shownDay.inputValue()).not.toBe("2026-02-02");
    expect(pageErrors).toEqual([]);
  },
);
