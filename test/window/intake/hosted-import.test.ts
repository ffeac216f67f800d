/*
 * Follows one dropped PDF from the review dialog to its filed copy in a shared workspace. The
 * dialog is opened from a trip, so that trip is the proposed destination, and a second trip is
 * linked by hand. In between, the service is killed and restarted and the sign-in revoked, and the
 * choices made in the dialog have to survive both. The last part reads the type, the text and the
 * link back from the filed document.
 */
import { pdf } from "@test/intake/documents";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { launchSignedIn } from "@test/support/signed-in-app";
import { expect, test } from "vitest";
import { dropFiles } from "./drop-files";

test.runIf(canHaveKeyring)(
  "a document dropped on a trip is filed there, and tells who filed it",
  async () => {
    const { page, pageErrors, service } = await launchSignedIn("travel");
    const sidebar = page.locator("[data-sidebar]");
    const wizard = page.getByRole("dialog", { name: "Review import" });
    const visit = (section: string) => sidebar.getByRole("button", { name: section, exact: true }).click();
    await sidebar.getByText("Example Travel").first().waitFor();
    await visit("Trips");
    await page.getByRole("table", { name: "Trips" }).getByRole("button", { name: /Kyoto/ }).click();
    const trip = page.getByRole("heading", { name: /Kyoto/, level: 1 });
    await trip.waitFor();

    await dropFiles(page, { "ryokan.pdf": pdf(["Invoice 17 for the ryokan"]) });
    // The pattern also fixes the order within the row: file name, then the trip as destination,
    // then the state.
    await wizard.getByRole("row", { name: /ryokan\.pdf.*Kyoto.*Ready/ }).waitFor();
    await wizard.getByLabel("Type").selectOption("Invoice");
    await wizard.getByLabel("Find a record or page").fill("Tokyo");
    const related = wizard.getByLabel("Related records (optional)");
    await related.selectOption("shared:trip:trip-tokyo");
    // One more, and it goes again.
    const other = related.locator("option:not([value*=trip-tokyo])").first();
    // A plain click toggles an option here. The first adds it to Tokyo, making 2, and the second
    // takes it out, leaving 1.
    for (const count of [2, 1]) {
      await other.click();
      await expect.poll(() => related.locator("option:checked").count()).toBe(count);
    }
    // The service is out of reach for a moment; the review goes on.
    await service.kill();
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    await page.getByText("Offline", { exact: false }).first().waitFor({ state: "attached" });
    await service.restart();
    // The option was chosen by its label, while the field reports its value, hence the small
    // letter.
    expect(await wizard.getByLabel("Type").inputValue()).toBe("invoice");
    // Nor does a sign-in that has ended.
    await service.revoke();
    // This first press meets the ended sign-in. The request to sign in must be gone before the
    // second press, which files the document.
    await wizard.getByRole("button", { name: "Save files" }).click();
    await wizard.getByRole("button", { name: "Sign in again" }).click();
    await wizard.getByRole("button", { name: "Sign in again" }).waitFor({ state: "detached" });
    await wizard.getByRole("button", { name: "Save files" }).click();
    await wizard.getByText("1 saved · 0 skipped · 0 failed").waitFor();
    await wizard.getByRole("button", { name: "Review suggested updates" }).click();
    // A fee is called like its document until it is named.
    await page.getByRole("button", { name: "Review new fee" }).click();
    const fee = page.getByRole("dialog", { name: "Add fee" });
    await fee.waitFor();
    // Typed without a click into any field, so the dialog must have put the cursor in the
    // description. The exact value shows that the proposed name was replaced, not added to.
    await page.keyboard.type("Ryokan");
    expect(await fee.getByLabel("Description").inputValue()).toBe("Ryokan");
    await page.keyboard.press("Escape");
    await page.getByRole("button", { name: "Discard changes" }).click();
    await fee.waitFor({ state: "detached" });
    await page.keyboard.press("Escape");
    await wizard.getByRole("button", { name: "Open destination" }).click();
    await wizard.waitFor({ state: "detached" });
    await trip.waitFor();

    await visit("Files");
    await page.getByRole("button", { name: "ryokan.pdf" }).click();
    const preview = page.getByRole("dialog", { name: "ryokan.pdf" });
    await preview.getByText("Filed original · ryokan.pdf · invoice").waitFor();
    await preview.getByText("Invoice 17 for the ryokan").waitFor();
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    // The button exists because Tokyo was linked during the review, so it shows that the link was
    // filed too.
    await preview.getByRole("button", { name: /Tokyo/ }).click();
    await page.getByRole("heading", { name: /Tokyo/, level: 1 }).waitFor();
    expect(pageErrors).toEqual([]);
  },
);
