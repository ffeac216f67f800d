/*
 * Drives a built app through the chapters of one linked flight, from linking it to closing the
 * dialog, by keyboard and by click. One page carries the state all the way, so each step starts
 * from the chapter the last one left open. Drawing is checked first and then switched off in the
 * page, so the plain outline comes last.
 */
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { buildAtlasApp } from "./atlas-app";
import { openTrip } from "./open-trip";

test.runIf(canHaveKeyring)(
  "where journeys are switched on, a linked flight is told in chapters, with and without 3D",
  // It builds an application first.
  { timeout: 120_000 },
  async () => {
    const outDir = await buildAtlasApp();
    const env = { ORU_JOURNEY_ATLAS_ENABLED: "true" };
    const { page, pageErrors, browser, button } = await openTrip({ outDir, env });
    const dialog = page.getByRole("dialog");
    const press = (key: string) => page.keyboard.press(key);
    const chapter = (title: string) => dialog.getByRole("heading", { name: title, exact: true }).waitFor();

    await button("Link Platform trip").press("Enter");
    await dialog.getByLabel("Platform trip ID").fill("trip-peru");
    // This item is refused with an alert. The dialog keeps the trip ID, so correcting the flight
    // alone is enough for the second Enter.
    await dialog.getByLabel("Flight to Lima").fill("item-flight-of-another");
    await press("Enter");
    await dialog.getByRole("alert").waitFor();
    await dialog.getByLabel("Flight to Lima").fill("item-flight");
    await press("Enter");
    await button("Explore journey").press("Enter");
    await chapter("The way");
    expect(await page.evaluate(() => document.activeElement?.ariaLabel)).toBe("Close journey");

    // ArrowLeft must do nothing on this chapter. Had it moved, ArrowRight would only lead back to
    // "The way", and the wait for "The car" would fail.
    await press("ArrowLeft");
    await press("ArrowRight");
    await chapter("The car");
    const car = dialog.getByRole("img", { name: /^Illustrative rotatable vehicle/ });
    await car.locator("canvas").waitFor();
    const before = await car.screenshot();
    // With the picture focused, the same key turns the vehicle and not the chapter. The redraw may
    // come late, so screenshots are compared until their bytes differ.
    await car.press("ArrowRight");
    await expect.poll(async () => before.equals(await car.screenshot())).toBe(false);
    await chapter("The car");

    await dialog.getByRole("button", { name: "Next" }).click();
    await dialog.getByText("JFK Terminal 4 mapped footprint with gate B18A").waitFor({ state: "attached" });
    const openLink = async (address: string) => {
      // The click fails if the chapter holds more than one link.
      await dialog.getByRole("link").click();
      await expect.poll(() => browser.calls().at(-1)).toEqual([address]);
    };
    await openLink("https://www.openstreetmap.org/copyright");
    await dialog.getByRole("button", { name: "Next" }).click();
    await openLink("https://creativecommons.org/licenses/by/4.0/");
    await dialog
      .getByRole("img", { name: /^Illustrative rotatable aircraft/ })
      .locator("canvas")
      .waitFor();
    await dialog.getByRole("button", { name: "5. On board" }).click();
    const marked = dialog.locator("[data-row]:has([data-marked])");
    expect(await marked.evaluateAll((rows) => rows.map((row) => row.getAttribute("data-row")))).toEqual([
      "11",
      "17",
    ]);
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    expect(await dialog.evaluate((element) => element.getBoundingClientRect().height - innerHeight)).toBe(0);
    expect(pageErrors).toEqual([]);

    // No picture can be drawn any more.
    await page.evaluate(() => {
      // This affects contexts asked for from now on, so going back a chapter makes the aircraft's
      // picture start without one.
      HTMLCanvasElement.prototype.getContext = () => null;
    });
    await press("ArrowLeft");
    await dialog.getByRole("img", { name: "Illustrative aircraft outline" }).waitFor();
    await press("Escape");
    await dialog.waitFor({ state: "detached" });
    await expect
      .poll(() => button("Explore journey").evaluate((element) => element === document.activeElement))
      .toBe(true);
  },
);
