/*
 * Works through the money forms of one trip in a single session: a fee, a note, an installment
 * schedule, a new charge, a payment with a card, and a collection in another currency. Input goes
 * through the page, and the result is read both from the page and from the operations in the
 * service's log. Later steps build on earlier ones, as the fee saved at the start is the one
 * collected at the end. Much of the typing goes to whatever has the focus, so it also proves where
 * the focus went.
 */
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openTrip } from "./open-trip";

interface SentOperation {
  /**
   * A number sent as text, which has to be converted before two of them are compared: as text,
   * "10" sorts before "9".
   */
  revision: string;
  action: string;
  values: Record<string, unknown>;
}

test.runIf(canHaveKeyring)("a fee is agreed, a charge is split, and a card is saved on the way", async () => {
  const { service, page, pageErrors, main, button } = await openTrip();
  const dialog = page.getByRole("dialog");
  // Reads the log anew on each call and keeps its order, so index 0 is the first operation of that
  // action in the whole session.
  const sent = async (action: string) =>
    (await service.log())
      .filter(({ path }) => path.endsWith("/workspace-command"))
      .map(({ body }) => body as SentOperation)
      .filter((operation) => operation.action === action);
  const fill = async (texts: Record<string, string>) => {
    for (const [label, text] of Object.entries(texts))
      await dialog.getByLabel(label, { exact: true }).fill(text);
  };
  await button("Finance").click();
  await button("Fees & contract").click();

  // What is typed right after a form has opened goes into its first field for words or an amount.
  const type = async (text: string) => {
    // Keys typed before the dialog is there would go to the page behind it.
    await dialog.waitFor();
    await page.keyboard.type(text);
  };
  await button("Add fee").press("Enter");
  await type("Visa service");
  await fill({ "Amount · EUR": "1200" });
  const options = dialog.getByText("Notes & payment schedule");
  await options.click();
  const split = dialog.getByRole("button", { name: "Split into payments" });
  await split.click();
  const onlyDue = dialog.getByLabel("Payment due");
  // The locator must match a single field or the call fails. So one due date is shown after the
  // split, and one with the same date is left after the payment is removed.
  await onlyDue.fill("2027-01-20");
  await dialog.getByRole("button", { name: "Remove payment" }).click();
  expect(await onlyDue.inputValue()).toBe("2027-01-20");
  // A second press is for the button, too, though the new payment has the focus: it neither saves the fee nor leads elsewhere.
  await split.press("Enter");
  await page.keyboard.press("Enter");
  await page.keyboard.type("On booking");
  await split.dblclick({ delay: 50 });
  await page.keyboard.type("Before departure");
  // Each payment is a group named by the label just typed. The groups are looked up again on each
  // use, so a label that went into the wrong field would make the fills below time out.
  const [first, second] = ["On booking", "Before departure"].map((name) =>
    dialog.getByRole("group", { name }),
  );
  await first!.getByLabel("Payment due").fill("2027-02-01");
  await second!.getByLabel("Payment due").fill("2027-03-01");
  await first!.getByLabel("Amount · EUR").fill("700");
  // Three decimals are one too many for euros, so this amount keeps the form from being sent. With
  // 500 in its place the payments add up to the fee: 700 + 500 = 1200.
  await second!.getByLabel("Amount · EUR").fill("500.005");
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  // What the form can't send comes into sight again.
  await options.click();
  await second!.waitFor({ state: "hidden" });
  // The schedule is folded away at this point. The next fill waits for a visible field, so it
  // passes only if the refused save has opened the schedule again.
  await dialog.getByRole("button", { name: "Save fee" }).click();
  await second!.getByLabel("Amount · EUR").fill("500");
  const due = second!.getByLabel("Payment due");
  // An emptied date is the second reason to refuse. The field must be invalid and focused at once,
  // which shows that the form leads to what is missing.
  await due.fill("");
  await dialog.getByRole("button", { name: "Save fee" }).click();
  await expect.poll(() => due.evaluate((field) => field.matches(":focus:invalid"))).toBe(true);
  await due.fill("2027-03-01");
  await page.keyboard.press("Enter");
  await main.getByText("Visa service", { exact: true }).waitFor();
  const [{ values }] = (await sent("save-fee")) as [SentOperation];
  // Installment amounts of a fee travel as the text that was typed, while the charges and payments
  // further down are sent as whole minor units.
  expect(values).toMatchObject({
    removeId: null,
    fee: {
      installments: [
        { label: "On booking", amount: "700" },
        { label: "Before departure", amount: "500" },
      ],
    },
  });

  await button("Add note").click();
  await type("They asked for a paper copy.");
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  // A read that fails behind the form leaves the form alone.
  await service.kill();
  // The focus event makes the view read again while the service is down. The offline text proves
  // that this read has failed before the service is restarted.
  await page.evaluate(() => window.dispatchEvent(new Event("focus")));
  await main
    .getByText(/offline/i)
    .first()
    .waitFor();
  await service.restart();
  expect(await dialog.getByLabel("Notes").inputValue()).toBe("They asked for a paper copy.");
  await dialog.getByRole("button", { name: "Save record" }).click();
  await dialog.waitFor({ state: "detached" });

  await button("Money").click();
  const dinner = main.getByRole("row", { name: /^Dinner above the harbour/ });
  await dinner.getByRole("button", { name: "Schedule" }).click();
  // The parts make up the whole charge, 30.125 + 31.125 = 61.25. The name is typed without
  // choosing a field, so a new row has to take the focus, and the index then picks the amount and
  // date of that same row.
  for (const [index, amount] of ["30.125", "31.125"].entries()) {
    await dialog.getByRole("button", { name: "Add installment" }).press("Space");
    await page.keyboard.type(`Part ${index + 1}`);
    await dialog.getByLabel("Amount", { exact: true }).nth(index).fill(amount);
    await dialog.getByLabel("Due date").nth(index).fill("2027-01-10");
  }
  await dialog.getByText("Scheduled 61.25 of 61.25").waitFor();
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await dialog.getByRole("button", { name: "Save changes" }).click();
  await dialog.waitFor({ state: "detached" });
  // Three decimals mean a factor of 1000: 30.125 is sent as 30125.
  expect((await sent("schedule-obligation"))[0]?.values.installments).toMatchObject([
    { name: "Part 1", amount_minor: 30_125 },
    { name: "Part 2", amount_minor: 31_125 },
  ]);

  // A mistyped currency is pointed out before anything is sent, and the rest stays as it was typed.
  await main.getByText("Charges to set up").click();
  await button("Track this charge").first().click();
  for (const [label, text] of Object.entries({
    Amount: "400",
    Currency: "eu",
    Recipient: "House",
    Agreement: "Mail",
  }))
    await dialog.getByLabel(label).fill(text);
  await dialog.getByRole("button", { name: "Save record" }).click();
  const currency = dialog.getByLabel("Currency");
  await expect.poll(() => currency.evaluate((field) => field.matches(":focus:invalid"))).toBe(true);
  // The invalid field alone wouldn't prove that the request was held back; the empty list does.
  expect(await sent("define-obligation")).toEqual([]);
  // Lower case is accepted and sent as "EUR". With two decimals, 400 becomes 40000.
  await currency.fill("eur");
  await page.keyboard.press("Enter");
  await dialog.waitFor({ state: "detached" });
  expect((await sent("define-obligation"))[0]?.values).toMatchObject({
    currency: "EUR",
    amount_minor: 40_000,
  });

  const record = button("Record payment").first();
  await record.press("Enter");
  await type("20");
  await fill({ Description: "Deposit", Source: "Bank", "Receipt number or link": "R-9" });
  // The card form opens on top of a half-filled payment. Enter in it must save the card alone and
  // lead back to the payment, with "Deposit" still in its description.
  await dialog.getByRole("button", { name: "Add card reference" }).press("Enter");
  const card = {
    "Card label": "Travel card",
    Cardholder: "Luis Rivera",
    Brand: "Visa",
    "Last four digits": "4111 1111 1111 1881",
  };
  await fill({ ...card, "Stored with": "Vault", "Permission record": "Form 7" });
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await page.keyboard.press("Enter");
  await dialog.getByText(/^Method saved on Rivera family/).waitFor();
  expect(await dialog.getByLabel("Description", { exact: true }).inputValue()).toBe("Deposit");
  await dialog.getByRole("button", { name: "Record payment" }).press("Enter");
  await dialog.waitFor({ state: "detached" });
  await expect.poll(() => record.evaluate((element) => element === document.activeElement)).toBe(true);
  const [[saved], [paid]] = [await sent("save-payment-reference"), await sent("record-payment")];
  // Of the digits typed for the card, the payment's method shows the last four. The amount of 20
  // is sent as 2000.
  expect(paid?.values).toMatchObject({ method: "Visa ···· 1881", amount_minor: 2000 });
  // Saving the card comes between opening the payment form and sending it. The payment must
  // therefore go out with a later revision than the card did, not with one as old as the card's.
  expect(Number(paid?.revision)).toBeGreaterThan(Number(saved?.revision));

  // A fee that is collected in another currency is paid in that. What is typed first replaces the amount that is there.
  await button("Fees & contract").click();
  const fee = main.getByRole("listitem").filter({ hasText: "Visa service" });
  await fee.getByRole("button", { name: "Set up collection" }).click();
  await type("950");
  await fill({ "Currency *": "USD", "Agreement or terms evidence *": "Mail" });
  await dialog.getByRole("button", { name: "Save record" }).click();
  // The amount in dollars shows that the collection has arrived in the list, so the payment form
  // opened next can take its currency from it.
  await fee.getByText("$950.00").waitFor();
  // The form comes up below the pointer, where the second press takes no focus from its first field.
  await fee.getByRole("button", { name: "Record payment" }).dblclick({ delay: 50 });
  await type("20");
  expect(await dialog.getByLabel("Amount").inputValue()).toBe("20");
  expect(await dialog.getByLabel("Currency").inputValue()).toBe("USD");
  expect(pageErrors).toEqual([]);
});
