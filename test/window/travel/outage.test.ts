import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openTrip } from "./open-trip";

test.runIf(canHaveKeyring)(
  "the tabs of a trip keep what they showed while the service is slow, and while it is away",
  async () => {
    const { service, page, main, button, pageErrors } = await openTrip();
    const payment = main.getByText("Deposit for the lodge");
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
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    await outage.waitFor();
    expect(await payment.isVisible()).toBe(true);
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
    await button("Try again").click();
    await outage.waitFor({ state: "detached" });
    await payment.waitFor();
    expect(pageErrors.filter((error) => !error.includes("Failed to load resource"))).toEqual([]);
  },
);
