import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { openTrip } from "./open-trip";

test.runIf(canHaveKeyring)("a call about a booking is noted once, though the answer got lost", async () => {
  const { service, page, pageErrors, main, button } = await openTrip();
  await button("Confirmed · View booking details for Hotel on the cliffs").press("Enter");
  await page.locator("div:focus", { hasText: "Booking details" }).waitFor();
  const history = main.getByRole("region", { name: "Booking history" });
  await history.getByText("2 events").waitFor();
  expect(await seriousAccessibilityFaults(page)).toEqual([]);

  const dialog = page.getByRole("dialog", { name: "Log activity" });
  await button("Log activity").press("Enter");
  await page.keyboard.type("The room looks over the sea.");
  await dialog.getByRole("button", { name: "Call", exact: true }).press("Space");
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  // The service carries out the command and only its answer is lost, so the window cannot know
  // that the activity is already saved.
  await service.fault({ path: "/workspace-command", mode: "drop-after" });
  await dialog.getByRole("button", { name: "Save activity" }).press("Enter");
  await dialog.getByText(/Your request will not be silently resubmitted/).waitFor();
  await page.keyboard.press("Escape");

  await button("Resume request").press("Enter");
  await button("Resume request").waitFor({ state: "detached" });
  await history.getByText("3 events").waitFor();
  expect(await history.getByText("The room looks over the sea.").count()).toBe(1);
  const sent = (await service.log()).filter(({ path }) => path.endsWith("/workspace-command"));
  expect(sent).toHaveLength(2);
  // Two requests were sent, yet 2 events became 3 and not 4. For that the repeated request has to
  // be the same as the first, not a new one with the same text.
  expect(sent[1]?.body).toEqual(sent[0]?.body);

  // Noted with a step of the booking instead, it comes back from there only while it has not been sent.
  await button("All bookings").click();
  await button("Open booking details for Walk among the ruins").click();
  await button("Log activity").click();
  await page.keyboard.type("They call back.");
  await dialog.getByRole("button", { name: "Record confirmation" }).click();
  // Nothing has been sent yet, so Escape leads from the booking's step back to the note with its
  // text. After the sending below it closes the form, and the request is resumed from the page.
  await page.keyboard.press("Escape");
  expect(await dialog.getByLabel("What happened?").inputValue()).toBe("They call back.");
  await dialog.getByRole("button", { name: "Record request sent" }).click();
  await service.fault({ path: "/workspace-command", mode: "drop-after" });
  await page.getByRole("dialog").getByRole("button", { name: "Record request sent" }).click();
  await page.getByText(/Your request will not be silently resubmitted/).waitFor();
  await page.keyboard.press("Escape");
  await button("Resume request").click();
  await history.getByText("They call back.").waitFor();
  expect(pageErrors).toEqual([]);
});

test.runIf(canHaveKeyring)(
  "an overview's count leads to as many bookings, and fitting files become evidence",
  async () => {
    const { fileDialog, page, pageErrors, main, button } = await openTrip();
    const folder = tempDir("files");
    // Writes the file and gives what the dialog's program would print: the path and a line break.
    const file = (name: string) => {
      writeFileSync(join(folder, name), "Room 7");
      return { stdout: `${join(folder, name)}\n` };
    };
    await button("Overview").click();
    const count = await main.getByText(/^\d+ need attention$/).innerText();
    await button(/need attention$/).click();
    // The number is taken from the overview's text, so "3 need attention" must lead to the heading
    // "Needs attention 3", whatever the records hold.
    await main.getByRole("heading", { name: `Needs attention ${Number.parseInt(count, 10)}` }).waitFor();
    await button("Open booking details for Valley Lodge").click();
    await button("Add evidence").click();

    const dialog = page.getByRole("dialog");
    const attach = dialog.getByRole("button", { name: "Attach files" });
    fileDialog.answerWith(file("voucher.docx"));
    await attach.click();
    await dialog.getByText(/^Could not add these files/).waitFor();
    // The extension in capitals must be accepted as well, where the .docx before was refused.
    fileDialog.answerWith(file("Voucher.TXT"));
    await attach.click();
    await dialog.getByText("Selected · not saved yet").waitFor();
    await page.keyboard.press("Escape");
    // With a file selected, Escape asks first, and the selection must survive the answer.
    await page.getByRole("button", { name: "Keep editing" }).click();
    await dialog.getByRole("button", { name: "Remove Voucher.TXT" }).press("Enter");
    await dialog.getByText("Selected · not saved yet").waitFor({ state: "detached" });
    // No button is named here: removing the file must have put the focus on the one that attaches
    // files. The dialog still answers with the same file.
    await page.keyboard.press("Enter");
    await dialog.getByText("Selected · not saved yet").waitFor();
    // The refusal of the first file must not stay beside one that was accepted.
    expect(await dialog.getByText(/^Could not add these files/).count()).toBe(0);
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    await dialog.getByRole("button", { name: "Add evidence" }).click();

    await main.getByText("Evidence added").waitFor();
    await main.getByRole("button", { name: "Voucher.TXT" }).first().click();
    await main.getByRole("heading", { name: "Voucher.TXT" }).waitFor();
    expect(pageErrors).toEqual([]);
  },
);
