/*
 * Checks a trip's page against changes from three sides: a record edited at the service, the
 * service going down and coming back, and a layout applied to the workspace. Focus events make the
 * window read again after the first two. The stored page is taken at the start and compared at the
 * end, so the applied layout must not have been written into it.
 */
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openTripPage } from "./open-trip-page";

test.runIf(canHaveKeyring)(
  "a trip's page follows what others change, leads to the work, and is arranged without being written to",
  async () => {
    const { service, page, pageErrors, main, button, band, pageId, openPage } = await openTripPage();
    // Doesn't wait, and gives an empty list while the band isn't drawn, so it is polled before its
    // result is relied on.
    const headings = () => band.getByRole("heading", { level: 2 }).allInnerTexts();
    const stored = () =>
      page.evaluate(async (id) => {
        const workspace = await window.oruDesktop.workspace.getActive();
        const reply = await window.oruDesktop.content.get(workspace!.id);
        return reply.ok && reply.value.pages.find((each) => each.id === id);
      }, pageId);
    const before = await stored();
    await band.getByText("1 / 8").waitFor();
    await band.getByText("Signed copy saved").waitFor();
    await band.getByText("2 people assigned to this trip").waitFor();
    expect(await seriousAccessibilityFaults(page)).toEqual([]);

    await service.record("place", "place-cusco", { name: "Sacred Valley" });
    const lookAgain = () => page.evaluate(() => window.dispatchEvent(new Event("focus")));
    await lookAgain();
    const cover = band.getByRole("heading", { level: 1, name: "Sacred Valley → Lima" });
    await cover.waitFor();

    await service.kill();
    await lookAgain();
    await band.getByRole("button", { name: "Refresh" }).waitFor();
    await main.getByText("Morlex is offline.").waitFor();
    // isVisible answers at once, so these checks come after the wait for Refresh, when the failed
    // read has shown. What was read last stays on the page.
    expect(await cover.isVisible()).toBe(true);
    expect(await band.getByText("1 / 8").isVisible()).toBe(true);
    await service.restart();
    await lookAgain();
    await band.getByRole("button", { name: "Refresh" }).waitFor({ state: "detached" });

    await band.getByRole("button", { name: "Boat to the islands" }).press("Enter");
    await main.getByRole("heading", { name: "Boat to the islands" }).waitFor();
    await openPage();

    await band.getByRole("button", { name: "Trip page template" }).click();
    await button("Blueprint & presentation").click();
    await button("Customize for this workspace").click();
    const editor = page.getByRole("dialog");
    await editor.getByRole("button", { name: "Page layouts" }).click();
    await editor.getByLabel("Record type").selectOption("trip");
    await editor.getByRole("checkbox", { name: "Trip cover" }).press("Space");
    await editor.getByRole("button", { name: "Move Booking progress earlier" }).press("Enter");
    // This Enter goes to whatever has focus, so a second step earlier needs the focus to stay on
    // the move button after the first.
    await page.keyboard.press("Enter");
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    await editor.getByRole("button", { name: "Review configuration" }).click();
    await button("Apply to this workspace").click();
    await button("Apply to this workspace").waitFor({ state: "detached" });

    await openPage();
    // A missing heading has index -1, which would pass the comparison below as earlier, so its
    // presence is settled first.
    await expect.poll(async () => (await headings()).indexOf("Booking progress")).toBeGreaterThan(-1);
    const arranged = await headings();
    expect(arranged.indexOf("Booking progress")).toBeLessThan(arranged.indexOf("The route"));
    // The cover, switched off in the editor, held the level 1 heading.
    expect(await band.getByRole("heading", { level: 1 }).count()).toBe(0);
    expect(await stored()).toEqual(before);
    expect(pageErrors).toEqual([]);
  },
);
