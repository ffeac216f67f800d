/*
 * Follows an item from a search through a form into a trip's plan, while the service's reads, its
 * model and its answer to the command are disturbed in turn. The typed name is the thread: it is
 * looked for in the form after the disturbances, then in the pending request, and last in the
 * trip. The service's log tells what was sent, first for the refreshes and at the end for the
 * command itself.
 */
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openTrip } from "../travel/open-trip";

const NAME = "House of Stone, garden side";

test.runIf(canHaveKeyring)(
  "an item found for a leg joins the trip's draft once, though the service fails meanwhile",
  async () => {
    const { service, page, pageErrors, main, button } = await openTrip();
    await button("Experiences").first().press("Enter");
    await main.getByText("31 results").waitFor();
    // A refresh uses up some of the day's limit, so the user's return doesn't repeat it.
    const refreshes = async () =>
      (await service.log())
        .filter(({ path }) => path.endsWith("/place-library"))
        .map(({ body }) => Object(body).refresh);
    await button("Refresh this view").press("Enter");
    // The log grows by one entry a step: undefined for the opening read, true for the button, and
    // undefined again for the read that the focus event sets off.
    await expect.poll(refreshes).toEqual([undefined, true]);
    await main.getByText("31 results").waitFor();
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    await expect.poll(refreshes).toEqual([undefined, true, undefined]);
    await button("Next page").press("Enter");
    await button("Valley walk 30").waitFor();
    await button("Venues").press("Enter");
    await main.getByRole("searchbox").fill("stone");
    await page.keyboard.press("Enter");
    await main.getByText("1 result", { exact: true }).waitFor();
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    await button("House of Stone").press("Enter");
    await button("Valley Hosts").waitFor();
    expect(await seriousAccessibilityFaults(page)).toEqual([]);

    await button("Add to trip plan").press("Enter");
    const dialog = page.getByRole("dialog");
    const name = dialog.getByLabel("Item name");
    // It comes with the trip's plan, after the form.
    await expect.poll(() => name.evaluate((field) => field === document.activeElement)).toBe(true);
    await name.fill(NAME);
    expect(await dialog.getByLabel("Route leg").locator("option:checked").innerText()).toBe("Cusco");
    expect(await seriousAccessibilityFaults(page)).toEqual([]);

    // A failed read leaves the form alone.
    await service.fault({ path: "/workspace-read", mode: "drop-before" });
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    await dialog.getByText(/^The record service is offline/).waitFor();
    // So does another record model, which the item is then saved under.
    const { modelDigest } = await service.state();
    for (const [model, isOffered] of [
      [{ workspaceCommands: null }, false],
      [{ label: "Renamed agency" }, true],
    ] as const) {
      // The first model takes the offer off the page and the second brings it back, so each poll
      // waits until its model has reached the window before the form is looked at.
      await service.set({ model });
      await page.evaluate(() => window.dispatchEvent(new Event("focus")));
      await expect.poll(() => main.getByText("Add to trip plan").isVisible()).toBe(isOffered);
    }
    expect(await name.inputValue()).toBe(NAME);

    await service.fault({ path: "/workspace-command", mode: "drop-after" });
    await name.press("Enter");
    await dialog.getByText(/Your request will not be silently resubmitted/).waitFor();
    expect(await name.inputValue()).toBe(NAME);
    expect(await name.isDisabled()).toBe(true);
    // Closing the form doesn't discard the request, which the page then offers to resume under the
    // item's name.
    await page.keyboard.press("Escape");
    await dialog.waitFor({ state: "detached" });
    await main.getByText(`Add itinerary item · ${NAME}`).waitFor();
    await button("Resume request").press("Enter");
    await button("Resume request").waitFor({ state: "detached" });

    await page.locator("[data-sidebar]").getByRole("button", { name: "Trips", exact: true }).click();
    await button(/^Rivera family · Cusco · /).click();
    await button("Plan").click();
    await main.getByText(NAME).first().waitFor();
    const sent = (await service.log()).filter(({ path }) => path.endsWith("/workspace-command"));
    // Enter sent one and resuming sent the other; equal bodies show that the resumption repeats
    // the request rather than composing a new one.
    expect(sent).toHaveLength(2);
    expect(sent[1]?.body).toEqual(sent[0]?.body);
    // `modelDigest` was read before the models changed, so a body that still carried it would
    // belong to the earlier record model.
    expect(sent[0]?.body).not.toMatchObject({ modelDigest });
    expect(pageErrors).toEqual([]);
  },
);
