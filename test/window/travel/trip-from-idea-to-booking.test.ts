import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openTrip } from "./open-trip";

interface Sent {
  action: string;
  values: Record<string, unknown>;
}

// A trip's days are the same wherever the advisor sits: eleven hours behind UTC, or fourteen before it.
test.runIf(canHaveKeyring).each(["Pacific/Pago_Pago", "Pacific/Kiritimati"])(
  "a trip without a plan gets its first booking, all the way to its verification, in %s",
  async (TZ) => {
    const { service, page, pageErrors, main, button } = await openTrip({ env: { TZ } });
    const dialog = page.getByRole("dialog");
    const inDialog = (name: string | RegExp) => dialog.getByRole("button", { name, exact: true });
    const section = (name: string) =>
      page.locator("[data-sidebar]").getByRole("button", { name, exact: true });
    const trip = button("Okafor & Partners · Tokyo · Jan 2027");
    await service.record("trip", "trip-new", {
      name: "Noodles",
      client_id: "client-okafor",
      destination_id: "place-tokyo",
      status: "planning",
      start_date: "2027-01-01",
      end_date: "2027-01-31",
      hourly_rate: null,
    });

    await section("Trips").click();
    await trip.click();
    await button("Plan").click();
    await main.getByText("Build the first itinerary").waitFor();
    await button("Add itinerary item").click();
    await inDialog(/^Dining/).click();
    await dialog.getByLabel("Item name").fill("Noodles by the station");
    await dialog.getByLabel("Date", { exact: true }).fill("2027-01-20");
    await dialog.getByLabel("Time", { exact: true }).fill("00:15");
    await inDialog("Continue").dblclick();
    await inDialog("Add to draft").dblclick();
    await main.getByRole("heading", { name: "Wed, Jan 20, 2027" }).waitFor();

    // The proposal is written under the trip's page, which is set up with it.
    await button("Client proposal").click();
    await inDialog("Draft client proposal").click();
    await page.getByText("Noodles by the station").first().waitFor();
    await button("Back to previous view").click();

    await button("Review draft").click();
    await inDialog("Approve version 1").dblclick();
    await main.getByText(/^Version 1 is now the current plan/).waitFor();
    await button("Request not recorded · View booking details for Noodles by the station").click();

    // What was noted before the outcome was chosen goes with it.
    await button("Log activity").click();
    await dialog.getByLabel("What happened?").fill("Asked by phone");
    await inDialog("Record request sent").click();
    await inDialog("Record request sent").dblclick();
    await button("Record confirmation").click();
    await dialog.getByLabel("Supplier-confirmed time").fill("00:16");
    await dialog.getByText(/the approved plan is Jan 20, 2027 at 00:15/).waitFor();
    expect(await inDialog("Record confirmation").isDisabled()).toBe(true);
    await dialog.getByLabel("Supplier-confirmed time").fill("00:15");
    await dialog.getByLabel(/^Confirmation number/).fill("No. 99");
    await inDialog("Record confirmation").click();
    await main.getByText(/^Supplier confirmation saved/).waitFor();

    await section("Work").click();
    await trip.waitFor();
    await main.getByRole("button", { name: /^Verify supplier confirmation · Noodles/ }).click();
    await button("Verify booking").click();
    await inDialog("Verify booking").dblclick();
    await main.getByText("Booking verified").first().waitFor();
    await section("Work").click();
    await main.getByRole("button", { name: /Cusco/ }).first().waitFor();
    await expect.poll(() => trip.count()).toBe(0);

    const commands = (await service.log()).filter(({ path }) => path.endsWith("/workspace-command"));
    const sent = commands.map(({ body }) => body as Sent);
    expect(sent.map(({ action }) => action)).toEqual([
      "add-item",
      "approve",
      "delivery",
      "evidence",
      "accept",
    ]);
    expect(sent[2]?.values).toMatchObject({ outcome: "sent", reference: "Asked by phone" });
    expect(sent[3]?.values).toMatchObject({ date: "2027-01-20", time: "00:15", reference: "No. 99" });
    expect(pageErrors).toEqual([]);
  },
  120_000,
);
