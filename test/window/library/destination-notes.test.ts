/*
 * Takes a place from pinning through a first note to a saved guide, then looks for it in the hub
 * and among the suppliers, with the service's log telling which lookups were sent. `openCusco` is
 * given the app to work on, so it serves both before and after the restart. The steps build on
 * each other: the pin and the guide made early on are among the three Cusco buttons counted in the
 * hub.
 */
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import type { App } from "@test/support/app";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openTrip } from "../travel/open-trip";

test.runIf(canHaveKeyring)(
  "a place is pinned and looked up only when asked, and its first note survives a restart",
  async () => {
    const first = await openTrip();
    const openCusco = async ({ page }: App) => {
      const main = page.getByRole("main");
      await page.locator("[data-sidebar]").getByRole("button", { name: "Places", exact: true }).click();
      await main.getByRole("button", { name: "Cusco", exact: true }).click();
      await main.getByRole("heading", { name: "Cusco", exact: true }).waitFor();
      return main;
    };
    await openCusco(first);
    await first.button("Pin destination").press("Enter");
    await first.button("Unpin").waitFor();
    // Gives the `refresh` value of each lookup in the order of the log, so one list tells both how
    // many were sent and of which kind. `Object(body)` makes an empty object of a null body, which
    // then reads as undefined instead of throwing.
    const asked = async () =>
      (await first.service.log())
        .filter(({ path }) => path.endsWith("/place-knowledge"))
        .map(({ body }) => Object(body).refresh);
    expect(await asked()).toEqual([]);
    await first.button("Load shared knowledge").press("Enter");
    await first.button("Refresh this destination").press("Enter");
    await expect.poll(asked).toEqual([false, true]);
    await first.main.getByText("31 experiences").click();
    await first.button("View all 31").waitFor();
    expect(await seriousAccessibilityFaults(first.page)).toEqual([]);

    await first.button("Add a note").press("Enter");
    // Typed at the page and not into a located field, so the text arrives only if the button has
    // moved the focus to the note. No save is pressed before the restart.
    await first.page.keyboard.type("Sleep low on the first night.");
    const app = await first.restart();
    const main = await openCusco(app);
    const button = (name: string) => main.getByRole("button", { name, exact: true });
    await button("Add a note").press("Enter");
    const note = main.getByLabel("Your first note");
    expect(await note.inputValue()).toBe("Sleep low on the first night.");
    expect(await seriousAccessibilityFaults(app.page)).toEqual([]);
    await button("Save guide").press("Enter");
    await main.getByRole("textbox", { name: "Page editor" }).getByText("Sleep low").waitFor();

    await button("Destinations").first().press("Enter");
    const hub = main.getByRole("region", { name: "Explore destinations" });
    await hub
      .getByText(/^Rivera · Cusco/)
      .first()
      .waitFor();
    // Pinned, in a current trip, and with a guide.
    await expect.poll(() => hub.getByRole("button", { name: "Cusco", exact: true }).count()).toBe(3);
    expect(await seriousAccessibilityFaults(app.page)).toEqual([]);
    await main.page().getByRole("button", { name: "Suppliers", exact: true }).click();
    await main.getByRole("button", { name: "Experiences" }).press("Space");
    expect(await seriousAccessibilityFaults(app.page)).toEqual([]);
    await button("Experiences in Cusco").first().press("Enter");
    await main.getByText("31 results").waitFor();
    expect([...first.pageErrors, ...app.pageErrors]).toEqual([]);
  },
);
