import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openTrip } from "./open-trip";

test.runIf(canHaveKeyring)("a trip is found by its name or its day, put away and brought back", async () => {
  const { service, page, pageErrors, main, button } = await openTrip();
  await page.locator("[data-sidebar]").getByRole("button", { name: "Trips", exact: true }).click();
  const [startDate = ""] =
    (await main.getByRole("row", { name: /Cusco/ }).innerText()).match(/\d{4}-\S+/) ?? [];
  await main.getByText("Archive and find earlier trips").click();
  const search = main.getByRole("searchbox", { name: "Search active and archived trips" });
  const trips = main
    .getByRole("listitem")
    .filter({ has: page.getByRole("button", { name: /^(Archive|Restore) trip$/ }) });
  await expect.poll(() => trips.count()).toBeGreaterThan(1);
  for (const wanted of [startDate, "CUSCO"]) {
    await search.fill(wanted);
    await expect.poll(() => trips.count()).toBe(1);
    expect(await trips.innerText()).toContain("Cusco");
  }

  for (const [move, state] of [
    ["Archive trip", "Archived"],
    ["Restore trip", "Active"],
  ] as const) {
    await button(move).press("Enter");
    const dialog = page.getByRole("dialog", { name: move });
    await dialog.getByLabel("Reason").fill("Tidying up");
    await page.keyboard.press("Enter");
    await trips.getByText(state, { exact: true }).waitFor();
  }
  const sent = (await service.log()).filter(({ path }) => path.endsWith("/workspace-command"));
  const values = { reason: "Tidying up", trip_id: "trip-peru" };
  expect(sent.map(({ body }) => body)).toMatchObject([
    { action: "archive-trip", values },
    { action: "restore-trip", values },
  ]);
  expect(pageErrors).toEqual([]);
});
