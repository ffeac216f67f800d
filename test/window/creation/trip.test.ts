/*
 * Follows one trip from an empty form to a single record on the service, across two runs of the
 * application. The first run fills in client, dates and a fee, waits until the draft is on disk,
 * and kills the host. The second run finds the draft again, completes it, loses the reply to the
 * creation and resumes the saved request. The count of trips taken at the start is compared at the
 * end, so a trip made twice would be noticed. Much of the way there tests that dates are kept,
 * however the user leaves their picker.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import type { App } from "@test/support/app";
import { canHaveKeyring } from "@test/support/keyring";
import { launchSignedIn } from "@test/support/signed-in-app";
import type { Locator, Page } from "playwright-core";
import { expect, test, vi } from "vitest";

// The application starts twice here, and the trip takes many steps.
vi.setConfig({ testTimeout: 120_000 });

/**
 * Binds the helpers to one run's page. After the restart they are made anew, as the killed run's
 * page is gone.
 */
const within = ({ page }: App) => ({
  page,
  button: (name: string) => page.getByRole("button", { name, exact: true }),
  async openTrips() {
    await page.locator("[data-sidebar]").getByRole("button", { name: "Trips", exact: true }).click();
  },
  async choose(field: string, text: string) {
    await page.getByRole("combobox", { name: field }).fill(text);
    await page.getByRole("option", { name: text }).click();
  },
});

/**
 * Looks once and doesn't wait.
 */
const hasFocus = (field: Locator) => field.evaluate((element) => element === document.activeElement);

/**
 * Stops as soon as the field has the focus, and gives up quietly after nine presses; the caller
 * has to check where the focus ended.
 */
async function tabTo(page: Page, field: Locator) {
  for (let presses = 0; presses < 9 && !(await hasFocus(field)); presses++) await page.keyboard.press("Tab");
}

/** All that the host has on disk of the flows. */
function storedFlows(dataDir: string): string {
  const folder = join(dataDir, "zol-flows");
  // The names are relative to the folder, at whatever depth, and are joined to it again for
  // reading. A folder that doesn't exist yet makes this throw.
  const files = readdirSync(folder, { recursive: true, encoding: "utf8" });
  return files
    .filter((file) => file.endsWith(".json"))
    .map((file) => readFileSync(join(folder, file), "utf8"))
    .join("\n");
}

test.runIf(canHaveKeyring)(
  "a new trip outlives a killed host and a lost reply, and is made once",
  async () => {
    const app = await launchSignedIn("travel");
    const { service } = app;
    const trips = async () => (await service.state()).records.filter(({ entity }) => entity === "trip");
    // The workspace may start with trips of its own, so the test counts from here.
    const before = (await trips()).length;

    const first = within(app);
    await first.page.locator("[data-sidebar]").getByText("Example Travel").waitFor();
    await first.openTrips();
    await first.button("Add Trip").click();
    await first.page.getByText("Trip dates *", { exact: true }).waitFor();
    await first.choose("Client", "Rivera family");
    await first.choose("Destination", "Kyoto");
    // Whoever goes on in the form takes the days along, also with a button that they move away.
    await first.page.getByRole("button", { name: /Arrival: Not set/ }).click();
    await first.page.getByLabel("Arrival", { exact: true }).fill("2027-05-02");
    await first.page.getByLabel("Departure", { exact: true }).fill("2027-05-08");
    // The press is held for 50 ms near the button's upper edge, so the form has time to shift
    // between press and release. The leg must be added all the same.
    await first
      .button("Add leg")
      .last()
      .click({ position: { x: 9, y: 2 }, delay: 50 });
    await first.button("Remove row").last().click();
    const days = first.page.getByRole("dialog", { name: "Trip dates" });
    await first.page.getByRole("button", { name: /Start: Not set/ }).press("Enter");
    await days.waitFor();
    // Leaving backwards with nothing entered closes the picker and leaves the start unset.
    await first.page.keyboard.press("Shift+Tab");
    await days.waitFor({ state: "detached" });
    await first.page.getByRole("button", { name: /Start: Not set/ }).click();
    // The digits fill the parts of the date field one after the other: 05, 01 and 2027 are May 1,
    // 2027.
    await first.page.getByLabel("Start", { exact: true }).pressSequentially("05012027");
    const end = first.page.getByLabel("End", { exact: true });
    await first.page.keyboard.press("Tab");
    await first.page.keyboard.type("0510");
    // The day still lacks its year, and nothing closes.
    await first.button("Apply dates").click();
    // Filling needs the field to be there, so this fails if the incomplete date had closed the
    // picker.
    await end.fill("2027-05-10");
    await first.button("Apply dates").click();
    // The next field takes them along, too, whichever way leads there.
    const notes = first.page.getByLabel("Notes · optional");
    // The button's name carries both dates, so finding it proves that the day was taken over.
    const departure = (day: number) =>
      first.page.getByRole("button", { name: new RegExp(`Arrival: May 2, 2027 +Departure: May ${day},`) });
    // Each row holds the departure day before, the day to pick, and a way to leave the picker. The
    // rows build on each other: 8 becomes 7, then 8 again, then 9. Inside the loop, `before` is
    // such a day and hides the trip count of the same name.
    const ways: [number, number, () => Promise<void>][] = [
      [8, 7, () => notes.click()],
      [7, 8, () => first.page.getByText("Notes · optional").click({ position: { x: 4, y: 4 } })],
      [8, 9, () => tabTo(first.page, notes)],
    ];
    for (const [before, after, goOn] of ways) {
      await departure(before).click();
      await first.page.getByRole("button", { name: `May ${after}, 2027` }).click();
      await goOn();
      await departure(after).waitFor();
      // All three ways must end in the notes, not just close the picker.
      expect(await hasFocus(notes)).toBe(true);
    }
    expect(await seriousAccessibilityFaults(first.page)).toEqual([]);
    // Another client is only searched for: the trip isn't made for the former one unasked.
    const client = first.page.getByRole("combobox", { name: "Client" });
    await client.pressSequentially("Oka");
    await first.button("Continue").click();
    expect(await client.evaluate((field) => field === document.activeElement)).toBe(true);
    // In a low window, where all of the dialog scrolls, the next step is shown from its top, too.
    await first.page.setViewportSize({ width: 1280, height: 400 });
    // The first press was held back at the client field; this second one goes on, and the draft
    // found later still belongs to the Rivera family.
    await first.button("Continue").click();
    await first.button("Add fee").waitFor();
    expect(await first.page.getByRole("dialog").evaluate(({ scrollTop }) => scrollTop)).toBe(0);
    await first.page.setViewportSize({ width: 1280, height: 820 });
    await first.button("Add fee").click();
    await first.button("Add fee").click();
    // The next row comes under the pointer.
    await first.button("Remove row").first().dblclick();
    // Two fees less one: the second click of the pair must not remove the row that moved up.
    expect(await first.page.getByLabel("Description").count()).toBe(1);
    await first.page.getByLabel("Description").pressSequentially("Planning the days");
    // SIGKILL gives the host no chance to save, so the text has to be on disk before it is sent.
    await expect.poll(() => storedFlows(app.dataDir)).toContain('"Planning the days"');
    app.process.kill("SIGKILL");
    await app.exited;

    const second = within(await app.restart({ ignoreNetwork: true }));
    await second.page.locator("[data-sidebar]").getByRole("button", { name: "Clients" }).click();
    await second.button("Okafor & Partners").click();
    await second.page.getByRole("navigation", { name: "Record views" }).getByText("Trips").click();
    // `count` below doesn't wait, so the list must be ready first. The draft belongs to the Rivera
    // family and must not be offered under another client.
    await expect.poll(() => second.button("Add Trip").isEnabled()).toBe(true);
    expect(await second.button("Resume draft (1)").count()).toBe(0);
    await second.openTrips();
    await second.button("Resume draft (1)").click();
    await second.button("Rivera family · Kyoto").click();
    await expect.poll(() => second.page.getByLabel("Description").inputValue()).toBe("Planning the days");
    // The fee still has no amount, so this leads back to the fees instead of creating the trip.
    await second.button("Create trip").click();
    await second.page.getByText("Check Fees.").waitFor();
    expect(await seriousAccessibilityFaults(second.page)).toEqual([]);
    await second.page.getByLabel("Amount · EUR *").first().fill("250");
    await second.page.getByLabel("Collection date *").fill("2027-04-01");

    await second.button("Continue").click();
    await second.button("Add a new person").click();
    await second.page.getByLabel("Name *", { exact: true }).fill("Kari Lie");
    const from = second.page.getByLabel("From · optional");
    await from.pressSequentially("0503");
    // The day still lacks its year.
    await second.button("Create trip").click();
    // The attempt with half a date must have left the form open and the field usable; the full
    // date is now typed from the month on.
    await from.pressSequentially("05032027");
    expect(await from.inputValue()).toBe("2027-05-03");

    await service.fault({ mode: "drop-after", path: "/create-flow" });
    await second.button("Create trip").click();
    await second.button("Resume saved request").waitFor();
    await second.page.getByText("This request is saved.").waitFor();
    // The request outlives its dialog: it is reached again through the draft, and offers resuming
    // rather than a new creation.
    await second.page.keyboard.press("Escape");
    await second.button("Resume draft (1)").click();
    await second.button("Rivera family · Kyoto").click();
    await second.button("Resume saved request").click();
    await second.page.getByRole("heading", { name: /Kyoto/ }).first().waitFor();
    expect((await trips()).length).toBe(before + 1);

    await second.openTrips();
    // Shows that the list is drawn; otherwise a count of 0 might just be too early.
    await second.button("Add Trip").waitFor();
    expect(await second.page.getByRole("button", { name: /^Resume draft/ }).count()).toBe(0);
  },
);
