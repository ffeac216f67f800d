import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openTrip, showTrip } from "./open-trip";

test.runIf(canHaveKeyring)(
  "the tabs of a trip keep what they showed while the service is slow, and while it is away",
  async () => {
    const { service, page, main, button, pageErrors } = await openTrip();
    const payment = main.getByRole("rowheader", { name: /^Deposit for the lodge/ });
    const lodge = main.getByText("Valley Lodge").first();
    await lodge.waitFor();
    await button("Finance").click();
    await button("Payments").click();
    await payment.waitFor();

    // Nothing is answered before the test is over.
    await service.fault({ path: "/*", mode: "delay", ms: 600_000, times: 1000 });
    await button("Plan").click();
    await lodge.waitFor();
    await button("Finance").click();
    await button("Payments").click();
    await payment.waitFor();

    await service.kill();
    const outage = main.getByText(/^The record service is offline/);
    // One part of the screen finds out, and the others don't say it again.
    await page.locator("[data-sidebar]").getByRole("button", { name: "Home", exact: true }).click();
    await page.getByText("Offline · ada@example.com").waitFor();
    expect(await outage.count()).toBe(1);
    await showTrip(page);
    await button("Finance").click();
    await button("Payments").click();
    await payment.waitFor();
    await button("Plan").click();
    await lodge.waitFor();
    // Read under another name of the same trip, or never.
    await button("Decisions").click();
    await main.getByRole("heading", { name: "Decisions" }).waitFor();
    await button("Documents").click();
    await button("Finance").click();
    await button("Payments").click();
    await payment.waitFor();
    expect(await outage.count()).toBe(1);

    await service.restart();
    await button("Plan").click();
    await outage.waitFor({ state: "detached" });
    await lodge.waitFor();
    expect(pageErrors.filter((error) => !error.includes("Failed to load resource"))).toEqual([]);
  },
);
