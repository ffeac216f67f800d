/*
 * Follows a trip's papers from the window to the service. The first test answers an open question,
 * then picks the contents of a travel pack, previews it, saves it while the answer is dropped, and
 * resumes. The second files a dropped PDF in the import wizard and carries it through further
 * dialogs to a booking. Both compare what the screen shows with the last commands in the service's
 * log, so the order of the sends matters.
 */
import { pdf } from "@test/intake/documents";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { dropFiles } from "../intake/drop-files";
import { openTrip } from "./open-trip";

async function openTripWithLog() {
  const trip = await openTrip();
  // The log is fetched at each call, so the newest command is found from the end with at(-1).
  const sent = async () =>
    (await trip.service.log())
      .filter(({ path }) => path.endsWith("/workspace-command"))
      .map(({ body }) => body as { requestId: string; values: Record<string, unknown> });
  return { ...trip, sent, dialog: trip.page.getByRole("dialog") };
}

test.runIf(canHaveKeyring)(
  "a question is answered, and a travel pack is saved once as it was reviewed, though its reply got lost",
  async () => {
    const { service, page, pageErrors, main, button, dialog, sent } = await openTripWithLog();
    await button("Decisions").click();
    await button("Resolve question").press("Enter");
    expect(await dialog.getByLabel("Status").inputValue()).toBe("open");
    await dialog.getByLabel("Status").selectOption("Decided");
    await dialog.getByLabel("Chosen option").fill("Only for the old town");
    await page.keyboard.press("Enter");
    await main.getByText("Only for the old town").waitFor();
    // count() doesn't wait, so it is polled until the page has caught up with the answer.
    await expect.poll(() => button("Supersede choice").count()).toBe(2);
    expect((await sent()).at(-1)?.values).toMatchObject({ id: expect.any(String), status: "decided" });

    await button("Documents").click();
    await button("Travel pack").click();
    await main.getByRole("checkbox", { name: /Flight to Lima/ }).press("Space");
    await main.getByRole("checkbox", { name: /^Ana Rivera/ }).click();
    await main.getByLabel("confirmation.pdf").selectOption("Reviewed voucher");
    await main.getByLabel("Practical information").fill("Bring a coat.\nIt is cold at night.");
    await main.getByText("1 document selected.").waitFor();
    await button("Preview as traveler").first().click();
    await main.getByText("It is cold at night.").waitFor();
    // The preview's own text was awaited first; count() doesn't wait, and 0 would otherwise also
    // be true of a preview not yet drawn. The flight is absent because its checkbox was pressed
    // above.
    expect(await main.getByRole("listitem").filter({ hasText: "Flight to Lima" }).count()).toBe(0);
    expect(await seriousAccessibilityFaults(page)).toEqual([]);

    await button("Save reviewed version").press("Enter");
    await dialog.getByLabel("Version name").fill("For the flight");
    await service.fault({ path: "/workspace-command", mode: "drop-after" });
    await page.keyboard.press("Enter");
    await dialog.getByText(/Your request will not be silently resubmitted/).waitFor();
    await page.keyboard.press("Escape");
    await button("Resume request").click();
    await button("Resume request").waitFor({ state: "detached" });
    const version = main.getByRole("row", { name: /^For the flight/ });
    await version.getByText(/Sources current/).waitFor();
    expect(await version.count()).toBe(1);
    const [first, second] = (await sent()).slice(-2);
    // The last two commands are the lost save and its resume, alike down to the request id, and
    // the list shows one row for them.
    expect(second).toEqual(first);
    // Choosing the reviewed voucher above becomes a kind and a flag, and the line break in the
    // text is kept.
    expect(first?.values).toMatchObject({
      selection: {
        documents: [{ kind: "voucher", reviewed_for_traveler: true }],
        practical_information: "Bring a coat.\nIt is cold at night.",
      },
    });

    const openVersion = version.getByRole("button", { name: "Preview as traveler" });
    await openVersion.press("Enter");
    await button("Close preview").press("Enter");
    // Closing the preview must give the keyboard back to the button that opened it.
    expect(await openVersion.evaluate((element) => element === document.activeElement)).toBe(true);
    expect(pageErrors).toEqual([]);
  },
);

test.runIf(canHaveKeyring)("a filed confirmation is recorded for its booking", async () => {
  const { page, pageErrors, main, button, sent } = await openTripWithLog();
  const wizard = page.getByRole("dialog", { name: "Review import" });
  const updates = page.getByRole("dialog", { name: "Review suggested updates" });
  await dropFiles(page, { "rail.pdf": pdf(["Seats 11 and 12 are yours"]) });
  await wizard.getByRole("row", { name: /rail\.pdf.*Ready/ }).waitFor();
  await wizard.getByLabel("Type").selectOption("Confirmation");
  await wizard.getByRole("button", { name: "Save files" }).click();
  await wizard.getByRole("button", { name: "Review suggested updates" }).press("Enter");
  const review = updates.getByRole("button", { name: "Review confirmation" });
  await updates.getByText("Seats 11 and 12 are yours").waitFor();
  expect(await review.isDisabled()).toBe(true);
  // One that is verified has been confirmed before.
  await updates.getByLabel("Choose booking").selectOption("Valley Lodge");
  await review.press("Enter");
  await page.getByRole("dialog", { name: "Add evidence" }).waitFor();
  await page.keyboard.press("Escape");
  // This booking leads to a form with the filed document attached, not to the evidence dialog of
  // the lodge.
  await updates.getByLabel("Choose booking").selectOption("Train through the valley");
  expect(await seriousAccessibilityFaults(page)).toEqual([]);

  await review.press("Enter");
  await page.getByText("rail.pdf · Filed original attached").waitFor();
  await page.keyboard.press("Escape");
  expect(await review.evaluate((element) => element === document.activeElement)).toBe(true);
  await review.press("Enter");
  await page.getByRole("dialog").last().locator("button[type=submit]").click();
  await updates.waitFor({ state: "detached" });
  // The array pattern matches exactly one id, so the command must name one attachment and no more.
  await expect
    .poll(async () => (await sent()).at(-1)?.values)
    .toMatchObject({ attachmentIds: [expect.any(String)] });

  // The wizard is still open over the trip and has to go before the tabs behind it are used.
  await wizard.getByRole("button", { name: "Close" }).last().click();
  await button("Bookings").click();
  await main.getByText("Train through the valley").first().waitFor();
  expect(pageErrors).toEqual([]);
});
