/*
 * Drives the signed-in travel workspace through two journeys. The first goes from a client to a
 * trip, saves a note, kills and restarts the record service, walks back, and ends by disconnecting
 * the workspace. Its steps build on one another: the way back counts the views opened before it,
 * and the later checks expect the service to be running again. The second measures where a line
 * stands on a scrolled trip page, leaves for the settings, and expects the same position on
 * return.
 */
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { launchSignedIn } from "@test/support/signed-in-app";
import { expect, test } from "vitest";

test.runIf(canHaveKeyring)(
  "an adviser follows a client to a trip, writes notes, and keeps the last data through an outage",
  async () => {
    const { page, pageErrors, service } = await launchSignedIn("travel");
    const main = page.locator("main");
    const button = (name: string | RegExp) => main.getByRole("button", { name });
    // The crumbs come out as separate lines of text, which the split turns into a list. This is a
    // single reading, so where a navigation may still be under way it has to be polled.
    const crumbs = async () => (await main.locator("header nav").first().innerText()).split(/\s*\n\s*/);

    await page.locator("[data-sidebar]").getByRole("button", { name: "Clients" }).click();
    await button(/^Rivera family/).dblclick();
    await main.getByRole("heading", { name: "Rivera family" }).waitFor();
    // A double click also selects the word under the pointer. Opening the client must leave no
    // such selection behind.
    expect(await page.evaluate(() => getSelection()?.toString())).toBe("");
    await expect.poll(crumbs).toEqual(["Example Travel", "Clients", "Rivera family"]);
    expect(await seriousAccessibilityFaults(page)).toEqual([]);

    await button(/^Rivera family · Kyoto/).press("Enter");
    await main.getByRole("heading", { name: /^Rivera family · Kyoto/ }).waitFor();
    await button("Documents").press("Enter");
    // The next Tab leads on from here.
    await button("Documents").and(page.locator(":focus")).waitFor();
    await button("Set up working pages").press("Enter");
    await main.getByRole("textbox", { name: "Page editor" }).click();
    await page.keyboard.type("Ask for the garden room.");
    await button("Save page").click();
    await main.getByText(/^Saved to Morlex/).waitFor();
    expect(await seriousAccessibilityFaults(page)).toEqual([]);

    await button("Overview").click();
    await main.getByRole("heading", { name: "Trip brief" }).waitFor();
    await service.kill();
    // The page gets a focus event after the kill, and only then is the offline notice awaited.
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    await main
      .getByText(/^The record service is offline/)
      .first()
      .waitFor();
    // The trip must still be on show while the service is down, hence the check before the
    // restart.
    await main.getByRole("heading", { name: /^Rivera family · Kyoto/ }).waitFor();
    await service.restart();
    await button("Try again").click();
    await button(/^Connected/).waitFor();

    // Trip, Documents and Overview were opened after the client, so three steps back end at the
    // client.
    for (let step = 0; step < 3; step++) await button("Back to previous view").click();
    await main.getByRole("heading", { name: "Rivera family", exact: true }).waitFor();
    // What has led elsewhere doesn't do so again with the next blank.
    const client = ["Example Travel", "Clients", "Rivera family"];
    await page.keyboard.press("Space");
    expect(await crumbs()).toEqual(client);
    await page.locator("[data-sidebar]").getByRole("button", { name: "Home" }).click();
    await page.keyboard.press("Control+k");
    await page.keyboard.type("Rivera family");
    await page.getByRole("option", { name: /^Rivera family/, selected: true }).waitFor();
    // Enter opens the selected result, and the blank follows at once. The crumbs must then stop at
    // the client and lead no further.
    for (const key of ["Enter", "Space"]) await page.keyboard.press(key);
    await expect.poll(crumbs).toEqual(client);

    await page.evaluate(async () =>
      oruDesktop.hosted.disconnect((await oruDesktop.workspace.getActive())!.id),
    );
    await button(/^Disconnected/).click();
    await main.getByText("Disconnected", { exact: true }).waitFor();
    await button("View data model").click();
    await main.getByText(/^Connect a local record service/).waitFor();
    // A workspace that was disconnected on purpose must not be described as offline.
    expect(await main.getByText(/offline/i).count()).toBe(0);
    // Requests fail while the service is down, so their messages are left out; any other page
    // error fails the test.
    expect(pageErrors.filter((error) => !error.includes("Failed to load resource"))).toEqual([]);
  },
);

test.runIf(canHaveKeyring)(
  "going back leads to where the user was on a page that loads piece by piece, also after a look at the settings",
  async () => {
    const { page } = await launchSignedIn("travel");
    const main = page.locator("main");
    const button = (name: string | RegExp) => main.getByRole("button", { name });
    await page.setViewportSize({ width: 900, height: 600 });
    await page.locator("[data-sidebar]").getByRole("button", { name: "Clients" }).click();
    await button(/^Rivera family/).click();
    await button(/^Rivera family · Kyoto/).click();

    const details = main.getByText("More trip details");
    // Measured from the top edge of the window, so it changes with scrolling. Rounding keeps
    // fractions of a pixel from spoiling the comparison.
    const top = () => details.evaluate((summary) => Math.round(summary.getBoundingClientRect().top));
    await button("Edit brief").waitFor();
    const lineEnd = (await button("Edit brief").boundingBox())!;
    const sefa = (await page.getByRole("button", { name: "Open Sefa copilot" }).last().boundingBox())!;
    // The right end of one button may touch the left edge of the other but not pass it: one at 700
    // that is 80 wide ends at 780, so the other must start at 780 or later.
    expect(lineEnd.x + lineEnd.width).toBeLessThanOrEqual(sefa.x);
    await details.click();
    await main.getByText("Record ID").waitFor();
    const unscrolled = await top();
    await details.evaluate((summary) => summary.scrollIntoView());
    const place = await top();
    // Proves that the page did scroll. Without it, a return to the very top could pass for the
    // right place.
    expect(place).toBeLessThan(unscrolled);

    await page.keyboard.press("Control+Comma");
    await page.getByRole("navigation", { name: "Settings categories" }).getByText("Connections").click();
    await main.getByText("Advanced connection details").click();
    await main.getByLabel("Morlex server").waitFor();
    await button("Example Travel").first().click();
    await button("Back to previous view").click();
    // Polled, because the position is right only once enough of the page has loaded above and
    // below the line.
    await expect.poll(top).toBe(place);
  },
);
