/*
 * Moves the service's plan model to version 3, opens version 0 from its button, then kills the
 * service and expects the chosen version to stay beside the offline notice. Each change at the
 * service is followed by a focus event, which makes the window read again.
 */
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openTrip } from "./open-trip";

test.runIf(canHaveKeyring)(
  "a plan kept elsewhere shows any of its versions, also while the service is away",
  async () => {
    const { service, page, pageErrors, main, button } = await openTrip();
    const focusWindow = () => page.evaluate(() => window.dispatchEvent(new Event("focus")));
    await service.set({ model: { travelPlanning: 3 } });
    await focusWindow();
    await main.getByRole("region", { name: "Version 3" }).getByText("Approved itinerary intent").waitFor();
    await button(/^Version 0/).press("Enter");
    // Looked up by its region, so that texts of another version can't satisfy the waits below.
    const baseline = main.getByRole("region", { name: "Version 0" });
    await baseline.getByText("Version 0 records what was observed. It is not an advisor approval.").waitFor();
    expect(await button(/^Version 0/).getAttribute("aria-pressed")).toBe("true");
    expect(await seriousAccessibilityFaults(page)).toEqual([]);

    await service.kill();
    await focusWindow();
    await main.getByText(/^The record service is offline/).waitFor();
    await baseline.getByRole("heading", { name: "Observed baseline" }).waitFor();
    expect(pageErrors).toEqual([]);
  },
);
