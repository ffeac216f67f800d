/*
 * Checks that records with something at stake are stored once, even when an answer is lost or the
 * record model changes under an open form. The first test saves a signed contract with its file,
 * loses the answer and resumes the request. The second types a refund, has the model replaced and
 * saves it in two presses. Both use the same helper to change the model, which returns once the
 * page has read its records again.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import type { HostedService } from "@test/support/hosted-service";
import { canHaveKeyring } from "@test/support/keyring";
import { tempDir } from "@test/support/sandbox";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { openTripPage } from "../record-widgets/open-trip-page";
import { openTrip } from "./open-trip";

const LARGE_FILE_BYTES = 5_000_000;

/** Has the page read its records anew for another record model. */
async function changeModel(page: Page, service: HostedService) {
  // Taken before the model changes, so that earlier reads don't count. The log must already hold
  // an entry, or reading its number throws.
  const last = (await service.log()).at(-1)!.n;
  await service.set({ model: { label: "Renamed agency" } });
  await page.evaluate(() => window.dispatchEvent(new Event("focus")));
  const isReadAnew = async () => {
    // Entries without a status are left out, so a request that has none yet doesn't count as read.
    const paths = (await service.log(last)).filter(({ status }) => status).map(({ path }) => path);
    const model = paths.findIndex((path) => path.endsWith("/model"));
    // The records must be read after the model, as a read from before it says nothing about the
    // new one. The check for -1 matters: slice(-1) would look at the last path alone and could
    // take an old read for a new one.
    return model >= 0 && paths.slice(model).some((path) => path.endsWith("/workspace-read"));
  };
  await expect.poll(isReadAnew).toBe(true);
}

test.runIf(canHaveKeyring)(
  "a signed contract is saved once with its copy, though the answer got lost",
  async () => {
    const { service, fileDialog, page, pageErrors, main, button } = await openTrip();
    const dialog = page.getByRole("dialog");
    await page.locator("[data-sidebar]").getByRole("button", { name: "Trips", exact: true }).click();
    await button(/^Rivera family · Kyoto · /).click();
    await button("Finance").click();
    await button("Fees & contract").click();
    const save = dialog.getByRole("button", { name: "Save record" });
    // A link that is pasted at once goes into the field that needs it.
    await button("Record sent").press("Enter");
    await dialog.waitFor();
    // Inserts the whole text at once without key presses, as a paste does, into whichever field
    // has the focus.
    await page.keyboard.insertText("https://mail.example/42");
    await save.click();
    await main.getByText("Awaiting signature").waitFor();
    await button("Save signed copy").press("Enter");
    const attach = async (name: string, content: Buffer) => {
      const file = join(tempDir("files"), name);
      writeFileSync(file, content);
      // The answer has to be in place before the click that opens the file dialog. It is the path
      // followed by a line break, in the form of a command's output.
      fileDialog.answerWith({ stdout: `${file}\n` });
      await dialog.getByRole("button", { name: "Attach files" }).click();
      await dialog.getByText(name).waitFor();
    };
    await attach("Cover letter.txt", Buffer.from("Dear Ana"));
    // A cover letter alone doesn't make a signed contract, so saving stays disabled. The contract
    // that follows has its extension in upper case and must be taken all the same.
    expect(await save.isDisabled()).toBe(true);
    // The short text is repeated until it fills five million bytes, so the file begins like a PDF
    // and is large.
    await attach("Contract.PDF", Buffer.alloc(LARGE_FILE_BYTES, "%PDF-1.4\n"));
    expect(await seriousAccessibilityFaults(page)).toEqual([]);

    await service.fault({ path: "/workspace-command", mode: "drop-after" });
    // The command goes out and its answer is lost, so the page can't know whether the contract was
    // saved. It must say so and leave it to the user to resume.
    await save.press("Enter");
    await dialog.getByText(/Your request will not be silently resubmitted/).waitFor();
    await page.keyboard.press("Escape");
    await button("Resume request").press("Enter");
    await button("Resume request").waitFor({ state: "detached" });
    await main.getByText("Signed copy saved").waitFor();
    await button("Contract.PDF").waitFor();
    await main.getByText("Contract & fee history").click();
    // Two entries here would mean that resuming had saved the contract again. The count is polled,
    // as the history may fill after it is opened.
    await expect.poll(() => main.getByText("Signed contract saved").count()).toBe(1);

    await button("Add note").click();
    const note = dialog.getByLabel("Notes");
    await note.fill("They asked for a paper copy.");
    await changeModel(page, service);
    expect(await note.inputValue()).toBe("They asked for a paper copy.");
    expect(pageErrors).toEqual([]);
  },
);

test.runIf(canHaveKeyring)(
  "a refund on a trip's page outlasts a new record model, and is recorded once",
  async () => {
    const { service, page, pageErrors, main, button } = await openTripPage();
    const dialog = page.getByRole("dialog");
    // The upgrade has to be finished, with its button gone, before the page is searched for its
    // payments.
    await button("Review page upgrade").click();
    await button("Apply reviewed page upgrade").click();
    await button("Apply reviewed page upgrade").waitFor({ state: "detached" });
    await main.getByPlaceholder("Find a page…").fill("Payments");
    await button("Payments").first().click();
    const deposit = main.getByRole("row", { name: /^Deposit for the lodge/ });
    await deposit.getByRole("button", { name: "Record refund" }).click();
    // The amount is typed without a sign. That it is a refund shows later, as -€100.07 in the list
    // and as the kind in the record.
    const typed = {
      Amount: "100.07",
      Description: "Part of the deposit",
      "How was it paid?": "Bank transfer",
      Source: "Bank statement",
      "Receipt number or link": "R-78",
    };
    for (const [label, text] of Object.entries(typed))
      await dialog.getByLabel(label, { exact: true }).fill(text);

    await changeModel(page, service);
    expect(await dialog.getByLabel("Description", { exact: true }).inputValue()).toBe("Part of the deposit");
    // It was typed for the model of before, and stays typed for the new one.
    const save = dialog.getByRole("button", { name: "Record payment" });
    // The first press is answered with a notice and saves nothing. The second sends the same input
    // under the new model, without anything being typed again.
    await save.click();
    await dialog.getByText(/so nothing was saved yet/).waitFor();
    await save.click();
    await main
      .getByRole("row", { name: /^Part of the deposit/ })
      .getByText("-€100.07", { exact: true })
      .waitFor();
    const { records } = await service.state();
    const refunds = records.filter(({ values }) => values.name === "Part of the deposit");
    // The lists must have the same length, so a refund recorded twice would fail here. The amount
    // stays positive at 10007, and the direction lies in the parties: the agency pays and the
    // family receives.
    expect(refunds.map(({ values }) => values)).toMatchObject([
      {
        kind: "refund",
        amount_minor: 10_007,
        trip_id: "trip-peru",
        payer: "Example Travel",
        payee: "Rivera family",
      },
    ]);
    expect(pageErrors).toEqual([]);
  },
);
