/*
 * Walks through the trips of a signed-in application while its record service stalls, loses
 * answers, goes down or is changed from elsewhere. openWorkspace supplies the page with helpers
 * that press buttons, change section and imitate a return to the window. The tests then switch
 * between acting in the page, disturbing the service and reading its state, to show that typed
 * text survives and that nobody's saved change is overwritten unseen. Commands sent directly to
 * the service name the revision they build on, so their order matters.
 */
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { launchSignedIn } from "@test/support/signed-in-app";
import { expect, test } from "vitest";

/** The application, signed in to a service with the records of this profile. */
async function openWorkspace(profile: "travel" | "family") {
  const app = await launchSignedIn(profile);
  const { page } = app;
  const sidebar = page.locator("[data-sidebar]");
  // Either workspace name will do, as both profiles come through here. The name may stand in
  // several places, and first() keeps the locator from failing on more than one match.
  await sidebar.getByText("Example Travel").or(sidebar.getByText("Example Family")).first().waitFor();
  // Kept to the main area and to whole names: "Plan" must not also match "Plan a trip", nor a
  // section button in the sidebar.
  const button = (name: string) => page.getByRole("main").getByRole("button", { name, exact: true });
  return {
    ...app,
    button,
    visit: (section: string) => sidebar.getByRole("button", { name: section, exact: true }).click(),
    // Sends the event that a window gets on coming to the front. The tests use it to make the page
    // read the service again without a click.
    returnToWindow: () => page.evaluate(() => window.dispatchEvent(new Event("focus"))),
  };
}

// Where canHaveKeyring is false, the test is skipped and doesn't fail.
test.runIf(canHaveKeyring)(
  "trips are found, opened and returned to, and stay in sight while offline",
  async () => {
    const { page, pageErrors, service, button } = await openWorkspace("travel");
    await page.getByText("Approaching departures").waitFor();

    // What stands below the payments waits for them, so that it doesn't slip away under the pointer, but not for ever.
    await service.fault({ path: "/workspace-read", mode: "stall" });
    await page.reload();
    // The loop runs inside the page and looks once per frame, since calls from the test could miss
    // the short time in which the button exists but is hidden. visibilityProperty makes
    // checkVisibility count visibility: hidden as not visible, which it doesn't do by default.
    const isSeenAtOnce = await page.evaluate(async () => {
      for (;;) {
        const allTrips = [...document.querySelectorAll("main button")].find(
          ({ textContent }) => textContent === "All trips",
        );
        if (allTrips) return allTrips.checkVisibility({ visibilityProperty: true });
        await new Promise(requestAnimationFrame);
      }
    });
    expect(isSeenAtOnce).toBe(false);
    // The click waits until the button can be seen, so it also shows that the wait for the stalled
    // read comes to an end.
    await button("All trips").click();
    const trips = page.getByRole("table", { name: "Trips" });
    await trips.getByRole("button", { name: /Kyoto/ }).waitFor();
    expect(await trips.getByRole("button", { name: /Tokyo/ }).count()).toBe(0);
    await button("Previous trips").click();
    await trips.getByRole("button", { name: /Tokyo/ }).click();
    await page.getByRole("heading", { name: /Tokyo/, level: 1 }).waitFor();
    await button("Back to previous view").click();

    // The Tokyo card is expected without choosing "Previous trips" again, so the filter has to
    // outlast both the visit to the trip and the change of layout.
    await button("Cards").click();
    const card = page.getByRole("button", { name: /Tokyo.*Open record/ });
    await card.waitFor();
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    await service.kill();
    await button("Refresh records").click();
    await page.getByText("The record service is offline.").first().waitFor();
    // The failed refresh must leave the records that were read before it on screen.
    expect(await card.isVisible()).toBe(true);
    await service.restart();
    await button("Refresh records").click();
    await page.getByText("The record service is offline.").first().waitFor({ state: "detached" });
    expect(pageErrors).toEqual([]);
  },
);

test.runIf(canHaveKeyring)(
  "the plan of a trip outlasts an outage, and others' changes are not lost",
  async () => {
    const { page, pageErrors, service, button, visit, returnToWindow } = await openWorkspace("family");
    await visit("Trips");
    await button("Plan a trip").click();
    await page.getByLabel("Trip name").fill("Skiing");
    // The command takes effect but its answer is lost, so the page can't know whether the trip
    // exists.
    await service.fault({ path: "/family/commands", mode: "drop-after" });
    await page.keyboard.press("Enter");
    await button("Check saved result").waitFor();
    // While the result is unknown, the name is locked, so that it can't drift from the one already
    // sent.
    expect(await page.getByLabel("Trip name").isDisabled()).toBe(true);
    await button("Check saved result").click();
    await button("Skiing").click();
    await page.getByRole("heading", { name: "Skiing" }).waitFor();

    // Without its year, the day would be none.
    const start = page.getByLabel("Start date");
    // Four digits fill day and month only, and a date field without a year has an empty value.
    // Both buttons must notice the unfinished entry and lead back to it, instead of going on as if
    // no date had been typed.
    await start.pressSequentially("0203");
    for (const onward of ["Review and accept", "Plan"]) {
      await button(onward).click();
      expect(await start.evaluate((field) => field === document.activeElement)).toBe(true);
    }
    // Clears the unfinished date, which would hold up the next press of "Plan" as well.
    await start.fill("");

    await button("Plan").click();
    await button("Add day").click();
    await button("Add plan item").click();
    // Typed without choosing a field, so "Add plan item" has to put the focus into the new one.
    await page.keyboard.type("Night train");
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    await service.kill();
    await returnToWindow();
    await page.getByText("The record service is offline.").first().waitFor();
    // The trip is left while the service is down and opened again after the restart, so the
    // unsaved item has to be kept outside the view that showed it.
    await visit("Trips");
    await service.restart();
    await returnToWindow();
    await button("Skiing").click();
    await button("Plan").click();
    expect(await page.getByLabel("Plan item").inputValue()).toBe("Night train");

    const { records } = await service.state();
    const trip = records.find(({ values }) => values.name === "Skiing")!;
    // Changes the record in the service behind the page's back. The other values are passed along,
    // so that only the destination differs.
    await service.record("personal_trip", trip.id, { ...trip.values, destination: "Tyrol" });
    await returnToWindow();
    await page.getByText("A newer version has been saved.").waitFor();
    await button("Save draft").click();
    await page.getByText("The saved version changed.").waitFor();
    // Discarding takes a second press to confirm. That button is looked up in the whole page, not
    // just in the main area.
    await button("Discard draft").click();
    await page.getByRole("button", { name: "Discard changes" }).click();
    await page.getByLabel("Plan item").waitFor({ state: "detached" });

    await button("People").click();
    await page.getByLabel("New person’s name").fill("Grandma");
    await page.keyboard.press("Enter");
    await page.getByText("Person added.").waitFor();
    // After a person is added, the focus must be back in the field, ready for the next name.
    await expect
      .poll(() => page.getByLabel("New person’s name").evaluate((field) => field === document.activeElement))
      .toBe(true);

    // Grandpa knows the place, and was first. The refused plan goes on from his.
    const token = await service.signIn();
    // Speaks to the service with a sign-in of its own, and so plays another member of the family
    // beside the open page.
    const ask = async (path: string, body: object) =>
      (await service.send(`/api/v1/oru/zol/family/${path}`, body, token)).json();
    // Reads the trip anew each time, because the command must name the current revision. The rest
    // of the draft is sent back as it was, so this changes nothing but the destination.
    async function moveTrip(destination: string) {
      const { trip: theirs, draft } = await ask("travel/trip", { id: trip.id });
      await ask("commands", {
        format: "family-command/1",
        requestId: crypto.randomUUID(),
        type: "travel.trip.draft.replace",
        expectedRevision: theirs.revision,
        tripId: trip.id,
        document: { ...draft, destination },
      });
    }
    await moveTrip("Zell am See");
    await button("Save draft").click();
    // The save is held back and the foreign change named, while Grandma, who is not saved yet,
    // stays in the plan.
    await page.getByText("Changed meanwhile: Destination: Zell am See").waitFor();
    expect(await page.getByLabel("Grandma").isVisible()).toBe(true);
    // Typed, but not added yet, while Grandpa has added the same to another trip.
    await page.getByLabel("New person’s name").fill("Uncle Ben");
    await ask("commands", {
      format: "family-command/1",
      requestId: crypto.randomUUID(),
      type: "travel.person.create",
      expectedRevision: 0,
      person: { displayName: "Uncle Ben" },
    });
    await button("Save draft").click();
    await page.getByText("Draft saved.").waitFor();
    // The other member's destination and both people are in the saved draft. toMatchObject
    // compares the length of an array too, so there are exactly two travelers.
    expect((await ask("travel/trip", { id: trip.id })).draft).toMatchObject({
      destination: "Zell am See",
      travelers: [{ role: "traveler" }, { role: "traveler" }],
    });
    // The typed name must lead to the person created a moment ago and not to a second record of
    // that name.
    const uncles = (await service.state()).records.filter(({ values }) => values.name === "Uncle Ben");
    expect(uncles).toHaveLength(1);
    await moveTrip("Kaprun");
    // The first press meets the new destination and only reports it. The second accepts the plan,
    // now that the change has been shown.
    await button("Review and accept").click();
    await page.getByText("Changed meanwhile: Destination: Kaprun").waitFor();
    await button("Review and accept").click();
    await page.getByText("This plan version is accepted").waitFor();
    await button("History").click();
    await button("Accepted plan v1").click();
    await button("People").click();
    // The accepted version is opened from the history, where its travelers can be seen but no
    // longer changed.
    expect(await page.getByLabel("Grandma").isDisabled()).toBe(true);
    expect(pageErrors).toEqual([]);
  },
);

test.runIf(canHaveKeyring)(
  "what was typed into a trip's plan is found after the trip was archived, and is no edit once it is saved",
  async () => {
    const { page, service, button, visit, returnToWindow } = await openWorkspace("family");
    const name = page.getByLabel("Trip name");
    const token = await service.signIn();
    const ask = async (path: string, body: object) =>
      (await service.send(`/api/v1/oru/zol/family/${path}`, body, token)).json();
    const { records } = await service.state();
    const { id } = records.find(({ entity }) => entity === "personal_trip")!;
    const { trip, draft } = await ask("travel/trip", { id });
    await visit("Trips");
    await button(trip.title).click();
    await name.fill("Sea");
    // "Sea" is saved, but the page doesn't hear of it. The revision goes up by one all the same.
    await service.fault({ path: "/family/commands", mode: "drop-after" });
    await button("Save draft").click();
    await button("Check saved result").waitFor();
    const command = { format: "family-command/1", tripId: id };
    // Builds on the save whose answer was lost. If the trip was at revision 3, "Sea" made it 4,
    // this command expects 4 and makes it 5, and the archiving below expects 5.
    await ask("commands", {
      ...command,
      requestId: "rename",
      type: "travel.trip.draft.replace",
      expectedRevision: trip.revision + 1,
      document: { ...draft, title: "Forest" },
    });
    // The check finds that "Sea" was saved, so it is no longer an edit to protect, and the field
    // may take over the newer "Forest".
    await button("Check saved result").click();
    await expect.poll(() => name.inputValue()).toBe("Forest");

    // Unlike "Sea", this text never reaches the service before the trip is archived, so it has to
    // be offered for a new trip.
    await name.fill("Mountains");
    await ask("commands", {
      ...command,
      requestId: "archive",
      type: "travel.trip.archive",
      expectedRevision: trip.revision + 2,
    });
    await returnToWindow();
    await page.getByText("This trip was archived.").waitFor();
    await visit("Trips");
    await button("Continue as a new trip").click();
    expect(await name.inputValue()).toBe("Mountains");
    await button("Create trip").click();
    await page.getByRole("heading", { name: "Mountains" }).waitFor();
    // The list that was read before it was made doesn't say that it is gone.
    await name.fill("Alps");
    // With the service down the list can't be read again, so the page still has the one from
    // before the new trip. That the trip is missing there must not count as its being archived.
    await service.kill();
    await visit("Trips");
    await page.getByText("The record service is offline.").first().waitFor();
    expect(await button("Continue as a new trip").count()).toBe(0);
    await service.restart();
    await returnToWindow();
    // The list shows "Mountains", the name the trip was created with, since "Alps" was typed but
    // not saved.
    await button("Mountains").waitFor();
    expect(await button("Continue as a new trip").count()).toBe(0);
  },
);
