/*
 * Drives the window while its service is slow, killed or has revoked the sign-in, and checks that
 * nothing shown or typed is lost. The first test loads the lodge and the payment while the service
 * still answers, since the later steps look for those same two texts without an answer to draw on.
 * The second runs one sign-in helper through two dialogs, then walks through a page editor step by
 * step. Both run where a keyring can be had and end by looking at the page's errors.
 */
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
    // With ten minutes' delay on the answers (600,000 ms), a tab that dropped its contents would
    // leave these waits to run out.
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
    // The browser itself reports requests that fail; with the service killed these are expected,
    // so other errors alone count.
    expect(pageErrors.filter((error) => !error.includes("Failed to load resource"))).toEqual([]);
  },
);

test.runIf(canHaveKeyring)(
  "who is signed out while filling in a form signs in from there, and it is sent once",
  async () => {
    const { service, page, main, button, pageErrors } = await openTrip();
    const dialog = page.getByRole("dialog").first();
    // Counted in the service's own records, not on the screen: 0 would mean the form was lost, 2
    // that it was sent twice.
    const named = async (name: string) =>
      (await service.state()).records.filter(({ values }) => values.name === name).length;

    // Expects the focus in an open form that is ready to send, because the Enter goes to whatever
    // has it. The text of one field is read before the sign-in ends and compared after the new
    // one, and the dialog closing at the end shows that the entry went through.
    async function signInFromForm(field: string) {
      const typed = await dialog.getByRole("textbox", { name: field, exact: true }).inputValue();
      await service.revoke();
      await page.keyboard.press("Enter");
      await dialog.getByText("Sign in to Morlex again to continue.").waitFor();
      expect(await dialog.getByText(/^Access denied|^Close this review/).count()).toBe(0);
      await dialog.getByRole("button", { name: "Sign in again" }).press("Enter");
      await page.getByRole("dialog", { name: "Connect to Morlex" }).waitFor({ state: "detached" });
      await dialog.getByText("Sign in to Morlex again to continue.").waitFor({ state: "detached" });
      expect(await dialog.getByRole("textbox", { name: field, exact: true }).inputValue()).toBe(typed);
      // The keyboard is at the main button.
      await dialog.locator("[type=submit]:focus").press("Enter");
      await dialog.waitFor({ state: "detached" });
    }

    await button("Finance").click();
    await button("Record payment").first().press("Enter");
    for (const label of ["Amount", "How was it paid?", "Source", "Receipt number or link", "Description"])
      await dialog.getByLabel(label, { exact: true }).fill(label === "Amount" ? "967.05" : "Balance by card");
    await signInFromForm("Description");
    expect(await named("Balance by card")).toBe(1);

    await page.locator("[data-sidebar]").getByRole("button", { name: "Clients", exact: true }).click();
    await main.getByRole("button", { name: "Add Client" }).press("Enter");
    await dialog.getByRole("textbox", { name: "Name", exact: true }).fill("Okafor family");
    await signInFromForm("Name");
    expect(await named("Okafor family")).toBe(1);

    // A note stands in its page, which goes with the sign-in, and comes back with the note open.
    await page.locator("[data-sidebar]").getByRole("button", { name: "Places", exact: true }).click();
    await button("Cusco").click();
    await button("Add a note").press("Enter");
    await page.keyboard.type("Sleep low.");
    await service.revoke();
    await button("Save guide").press("Enter");
    await button("Sign in again").click();
    // Saving is pressed a second time because the first press met the ended sign-in; the text must
    // still be in the editor without being typed again.
    await button("Save guide").press("Enter");
    await main.getByRole("textbox", { name: "Page editor" }).getByText("Sleep low.").waitFor();
    expect(pageErrors.filter((error) => !error.includes("Failed to load resource"))).toEqual([]);
  },
);
