/*
 * Types into several forms without saving, kills the application, and expects each text back after
 * a restart. The second run then saves some of the texts and discards the others, and the third
 * must find none of them waiting. Each run calls placesOf again, because its locators belong to
 * the page of one run.
 */
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openHousehold } from "./open-household";

type Household = Awaited<ReturnType<typeof openHousehold>>;

/** Where a household writes. */
function placesOf({ page }: Pick<Household, "page">) {
  const main = page.getByRole("main");
  const sidebar = page.getByRole("navigation", { name: "Workspace navigation" }).first();
  const button = (name: string) => main.getByRole("button", { name, exact: true });
  const entry = (name: string) => sidebar.getByRole("button", { name, exact: true });
  async function showEntry(group: string, name: string) {
    if (!(await entry(name).isVisible())) await sidebar.getByText(group, { exact: true }).click();
    await entry(name).click();
  }
  // A locator looks for its element each time it is used, so these can be made before their forms
  // are open. The methods click their way to the place first.
  return {
    main,
    button,
    showTrips: () => entry("Trips").click(),
    showRecords: () => showEntry("Documents", "Records & correspondence"),
    async showWeek() {
      await showEntry("Home & belongings", "Groceries");
      await button("Open weekly proposal").click();
    },
    tripName: main.getByLabel("Trip name"),
    personName: main.getByLabel("New person’s name"),
    recordTitle: main.getByRole("region", { name: "Family records", exact: true }).getByLabel("Title"),
    weekNotes: main.getByLabel(/^Notes for this week/),
    // The feedback field is reached through "Past", so the click comes first and the caller gets
    // the field to fill or read.
    async remark() {
      await button("Past").click();
      return main.getByLabel("Household feedback");
    },
  };
}

test.runIf(canHaveKeyring)(
  "what a household has typed outlives a killed application, and goes once it is saved or discarded",
  async () => {
    const household = await openHousehold();
    const before = placesOf(household);
    await before.showTrips();
    await before.button("Plan a trip").click();
    await before.tripName.fill("Skiing");
    await before.button("Create trip").click();
    await before.button("Save draft").waitFor();
    // The trip is already stored as "Skiing", so this is an unsaved change to a saved trip.
    // "Sailing" below is a trip that was never created, and both must be kept side by side.
    await before.tripName.fill("Skiing in Tyrol");
    await before.button("People").click();
    await before.personName.fill("Grandma");
    await before.showTrips();
    await before.button("Plan a trip").click();
    await before.tripName.fill("Sailing");
    await before.showRecords();
    await before.button("Add record").click();
    await before.recordTitle.fill("Piano tuner");
    await before.showWeek();
    await before.button("Create the year ahead").click();
    await before.weekNotes.fill("Twelve on Saturday");
    await before.main.getByText("You have unsaved changes.").waitFor();
    await (await before.remark()).fill("Too much rice");
    // SIGKILL gives the application no chance to write anything on its way out, so whatever comes
    // back was stored while it still ran.
    household.process.kill("SIGKILL");
    await household.exited;

    const app = await household.restart();
    const after = placesOf(app);
    await after.showTrips();
    expect(await after.tripName.inputValue()).toBe("Sailing");
    await after.main.getByText("Draft on this device").waitFor();
    await after.button("Discard draft").click();
    await app.page.getByRole("button", { name: "Discard changes" }).click();
    await after.tripName.waitFor({ state: "detached" });
    // The list still has the saved name, while the field must bring back the unsaved one. This
    // also shows that discarding "Sailing" left the other trip's edits alone.
    await after.button("Skiing").click();
    await expect.poll(() => after.tripName.inputValue()).toBe("Skiing in Tyrol");
    await after.button("People").click();
    expect(await after.personName.inputValue()).toBe("Grandma");
    await after.button("Save draft").click();
    await after.main.getByText("Draft saved.").waitFor();
    await after.main.getByLabel("Grandma").waitFor();
    // The save takes the typed person along: Grandma becomes a field of the trip and the box for a
    // new name is empty again.
    expect(await after.personName.inputValue()).toBe("");
    await after.showRecords();
    expect(await after.recordTitle.inputValue()).toBe("Piano tuner");
    // Nobody has asked for it, and it may be out of sight.
    expect(await after.recordTitle.and(app.page.locator(":focus")).count()).toBe(0);
    await after.button("Save record").click();
    await after.main.getByText("Saved revision 1.").waitFor();
    await after.showWeek();
    await expect.poll(() => after.weekNotes.inputValue()).toBe("Twelve on Saturday");
    expect(await (await after.remark()).inputValue()).toBe("Too much rice");
    // The answer is set before the signal, because the application asks while it closes and ends
    // only after that. The trip and the record are saved by now, but the week's notes and the
    // feedback are not, so the question names Groceries.
    household.fileDialog.answerWith({ exitCode: 0 });
    app.process.kill("SIGTERM");
    await app.exited;
    expect(household.fileDialog.calls().join()).toContain("Discard unsaved changes to Groceries?");

    const last = placesOf(await app.restart());
    await last.showTrips();
    // The trip now carries its new name in the list. That no trip name field is open shows that
    // neither the saved nor the discarded draft has come back.
    await last.button("Skiing in Tyrol").waitFor();
    expect(await last.tripName.count()).toBe(0);
    await last.showRecords();
    await last.button("Add record").waitFor();
    expect(await last.recordTitle.count()).toBe(0);
    await last.showWeek();
    await expect.poll(() => last.weekNotes.inputValue()).toBe("");
    expect(await (await last.remark()).inputValue()).toBe("");
    expect([...household.pageErrors, ...app.pageErrors]).toEqual([]);
  },
);
