/*
 * Takes one family record from its first typing to the archive while the service refuses, dies and
 * loses a reply. Each fault is set just before the step it should hit, and the messages on the
 * page tell when to go on. After each one the typed text or the outcome of the save must still be
 * there, and the list must end up with a single entry for the record.
 */
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openHousehold } from "./open-household";

test.runIf(canHaveKeyring)(
  "a family writes a record offline, changes it with a lost reply, and has it once",
  async () => {
    const { page, pageErrors, main, sidebar, service, browser } = await openHousehold();
    await main.getByRole("button", { name: /^Media & photos Media: / }).waitFor();
    await sidebar.getByText("Documents", { exact: true }).click();
    await sidebar.getByRole("button", { name: "Records & correspondence" }).click();
    const records = main.getByRole("region", { name: "Family records", exact: true });
    const list = records.getByRole("region", { name: "Family record list" });
    const button = (name: string) => records.getByRole("button", { name, exact: true });
    const title = records.getByLabel("Title");

    await button("Why we kept the old boiler").click();
    await button("mail · Offer of the plumber").click();
    await expect.poll(() => browser.calls().flat()).toContain("https://example.com/offer");

    await button("Add record").press("Enter");
    await page.keyboard.type("Piano tuner");
    await page.keyboard.press("Tab");
    await page.keyboard.type("Call in May");
    // A connection refused with a new token too starts every view over, but leaves what is being typed.
    await service.fault({ path: "/model", mode: "refuse", status: 401, times: 2 });
    // The listener is registered before the focus event goes out, so the change cannot be missed.
    // Two refusals are needed, since one alone would be cured by the new token.
    await page.evaluate(() => {
      const refused = new Promise<void>((resolve) =>
        window.oruDesktop.zol.onChanged((_id, reason) => reason === "connection" && resolve()),
      );
      window.dispatchEvent(new Event("focus"));
      return refused;
    });
    await button("Why we kept the old boiler").waitFor();
    expect(await title.inputValue()).toBe("Piano tuner");

    await service.kill();
    await title.press("Enter");
    await records
      .getByText(/^The record service is offline/)
      .first()
      .waitFor();
    expect(await title.inputValue()).toBe("Piano tuner");
    // Offline, the save has plainly failed, so giving up is allowed. After the lost reply further
    // down it is not, because the change may already be stored.
    expect(await button("Cancel").isEnabled()).toBe(true);
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    await service.restart();
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    // All is read again, and only what became of the save still stands there.
    await expect.poll(() => main.getByText(/^The record service is offline/).count()).toBe(1);
    await button("Save record").click();
    await records.getByText("Saved revision 1.").waitFor();
    await records.getByText("Call in May").waitFor();

    await button("Edit record").press("Enter");
    // End puts the caret behind the old title, so the typing makes "Piano tuner, Mr Holm" of it.
    await page.keyboard.press("End");
    await page.keyboard.type(", Mr Holm");
    // The service carries out the command but its reply is lost. Checking the result then finds
    // revision 2 without sending the edit as a new one.
    await service.fault({ path: "/family/commands", mode: "drop-after" });
    await page.keyboard.press("Enter");
    await records.getByText(/^The save outcome is unknown/).waitFor();
    expect(await button("Cancel").isDisabled()).toBe(true);
    await button("Check saved result").press("Enter");
    await records.getByText("Saved revision 2.").waitFor();
    // Comparing the whole list would show a second entry, had the edit been stored as another
    // record.
    expect(await list.getByText(/^Piano tuner/).allTextContents()).toEqual(["Piano tuner, Mr Holm"]);

    await button("Archive record").press("Enter");
    await button("Confirm archive").press("Enter");
    await button("Restore record").waitFor();
    // An archived record leaves the list, and comes back only when archived ones are included.
    await expect.poll(() => list.getByText(/^Piano tuner/).count()).toBe(0);
    await records.getByLabel("Include archived").check();
    await list.getByText("Archived", { exact: true }).waitFor();
    expect(pageErrors).toEqual([]);
  },
);
