import { day } from "@test/stand-ins/hosted/seeds/days";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openTrip } from "./open-trip";

interface SentOperation {
  requestId: string;
  action: string;
  values: Record<string, unknown>;
}

test.runIf(canHaveKeyring)(
  "an advisor adds to a draft through a lost reply, and reviews and approves it",
  async () => {
    const { service, page, pageErrors, main } = await openTrip();
    const dialog = page.getByRole("dialog");
    const sent = async (action: string) =>
      (await service.log())
        .filter(({ path }) => path.endsWith("/workspace-command"))
        .map(({ body }) => body as SentOperation)
        .filter((body) => body.action === action);

    // By keyboard. What is typed outlasts a failed read, and its reply gets lost.
    await main.getByRole("button", { name: "Add itinerary item" }).press("Enter");
    await dialog.getByRole("button", { name: /^Dining/ }).press("Enter");
    await dialog.getByLabel("Item name").fill("Picnic by the river");
    await dialog.getByLabel("Date", { exact: true }).fill(day(25));
    await dialog.getByLabel("Time", { exact: true }).fill("13:00");
    await page.keyboard.press("Enter");
    await dialog.getByRole("heading", { name: "Ready to add to your draft?" }).waitFor();
    await service.fault({ path: "/workspace-read", mode: "refuse", status: 422 });
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    await main.getByText(/^This configuration is invalid/).waitFor();
    await service.fault({ path: "/workspace-command", mode: "drop-after" });
    await dialog.getByRole("button", { name: "Add to draft" }).press("Enter");
    await dialog.getByText(/Your request will not be silently resubmitted/).waitFor();
    await page.keyboard.press("Escape");
    await main.getByRole("button", { name: "Resume request" }).click();
    await main.getByRole("button", { name: "Resume request" }).waitFor({ state: "detached" });
    await main.getByText("4 changes · Keep adding items").waitFor();
    const [first, second] = await sent("add-item");
    expect(second).toEqual(first);

    // What has no time yet is taken out within the review, which keeps its note.
    await main.getByRole("button", { name: "Review draft" }).first().click();
    const approve = dialog.getByRole("button", { name: "Approve version 4" });
    expect(await approve.isDisabled()).toBe(true);
    await dialog.getByText("Approval note (optional)").click();
    await dialog.getByLabel("Approval note (optional)").fill("Agreed on the phone");
    await dialog.getByRole("button", { name: "Remove Cooking with Rosa from draft" }).click();
    await dialog.getByRole("button", { name: "Back to review" }).click();
    await dialog.getByRole("button", { name: "Remove Cooking with Rosa from draft" }).click();
    await dialog.getByRole("button", { name: "Remove from draft", exact: true }).click();
    await approve.and(page.locator(":enabled")).waitFor();
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    await page.keyboard.press("Escape");
    await page.getByRole("button", { name: "Keep editing" }).click();
    await approve.click();
    await main.getByText(/^Version 4 is now the current plan/).waitFor();
    await expect
      .poll(() => main.getByLabel("Plan version").locator("option:checked").innerText())
      .toBe("Version 4 · Current plan");
    expect((await sent("approve"))[0]?.values).toMatchObject({ note: "Agreed on the phone" });
    expect((await sent("discard-change"))[0]?.values.itemId).toMatch(/^trip_item-/);

    // A button that goes with its work leaves the keyboard at the head of the plan.
    const hasFocus = () =>
      main.getByRole("heading", { name: "Itinerary" }).evaluate((title) => title === document.activeElement);
    await main.getByRole("button", { name: "Start version 5 draft" }).press("Enter");
    await main.getByRole("heading", { name: "Draft for version 5" }).waitFor();
    await expect.poll(hasFocus).toBe(true);
    await main.getByRole("button", { name: "Discard entire draft" }).press("Enter");
    await dialog.getByRole("button", { name: "Discard entire draft" }).press("Enter");
    await main.getByRole("heading", { name: "Draft for version 5" }).waitFor({ state: "detached" });
    await expect.poll(hasFocus).toBe(true);
    expect(pageErrors).toEqual([]);
  },
);

test.runIf(canHaveKeyring)("an advisor finds the plan as it was left, and follows a booking up", async () => {
  const { page, pageErrors, main } = await openTrip();
  const dialog = page.getByRole("dialog");
  const back = () => main.getByRole("button", { name: "Back to previous view" }).click();

  // What the draft takes out of the plan can't be moved within it.
  await main.getByRole("button", { name: "Edit Valley Lodge" }).click();
  const items = await dialog.getByLabel("Arrangement").locator("option").allInnerTexts();
  expect(items).toContain("Dinner above the harbour");
  expect(items).not.toContain("Gold museum");
  await page.keyboard.press("Escape");

  await main.getByRole("button", { name: "Discard entire draft" }).click();
  await dialog.getByRole("button", { name: "Discard entire draft" }).click();
  await main.getByText(/^Draft discarded/).waitFor();
  await main.getByLabel("Plan version").selectOption("Version 1 · Previous plan");
  await main.getByText(/^Historical plan · read-only/).waitFor();
  expect(await main.getByText(/^Draft discarded/).count()).toBe(0);

  await main.getByRole("button", { name: "Bookings", exact: true }).click();
  await main.getByRole("button", { name: "Open booking details for Hotel on the cliffs" }).click();
  await main.getByRole("button", { name: "Verify booking" }).click();
  await dialog.getByText(/the supplier confirmation: No\. 4711/).waitFor();
  await dialog.getByRole("button", { name: "Verify booking" }).click();
  await main.getByText("Booking verified").first().waitFor();
  await back();
  await back();
  await main.getByText(/^Historical plan · read-only/).waitFor();

  await page.locator("[data-sidebar]").getByRole("button", { name: "Work", exact: true }).click();
  await main.getByRole("button", { name: /^Rivera family · Cusco/ }).waitFor();
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  expect(pageErrors).toEqual([]);
});
