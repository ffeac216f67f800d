import { canShowWindows } from "@test/support/display";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { whileComposing } from "../composer/open-chat";
import { openTrip } from "./open-trip";

test.skipIf(!canHaveKeyring || !canShowWindows)(
  "a typed comma is read as it is meant, and neither the window nor Escape drops a typed form unasked",
  async () => {
    const { page, display, fileDialog, button } = await openTrip({ display: true });
    await button("Finance").click();
    await button("Record payment").first().click();
    const amount = page.getByRole("dialog").getByLabel("Amount");
    await amount.focus();
    await page.keyboard.insertText("Total: 1250");
    expect(await amount.inputValue()).toBe("1250");
    for (const [pasted, read] of [
      ["−1,250.50", "-1250.50"],
      ["–€300", "-300"],
      ["Total – 300", "300"],
      ["10–20", ""],
      ["300 EUR", "300"],
      ["EUR 300", "300"],
      ["Fr. 45.50", "45.50"],
      ["ca. 1.250,50", "1250.50"],
      ["3.400.000 COP", "3400000"],
      ["EUR 45.-", "45"],
      ["1.250,- €", "1250.00"],
      ["EUR 12.50.", "12.50"],
      ["12,50 €.", "12.50"],
      ["Deposit (30%) €375.00", ""],
    ] as const) {
      await amount.press("Control+a");
      await page.keyboard.insertText(pasted);
      expect(await amount.inputValue(), pasted).toBe(read);
    }
    for (const [composed, read] of [
      ["1.2万", "12000"],
      ["3万5千", ""],
    ] as const) {
      await amount.press("Control+a");
      await whileComposing(page, composed, []);
      await expect.poll(() => amount.inputValue(), { message: composed }).toBe(read);
    }
    for (const [typed, read] of [
      ["12,50", "12.50"],
      ["0,125", "0.125"],
      ["1,250", "1250"],
      ["1.250", "1.250"],
      ["1.250,00", "1250.00"],
      ["1.250.000,5", "1250000.5"],
      ["12.5,50", ""],
      ["12，50", "12.50"],
      ["12。50", "12.50"],
      ["1,250,000.5", "1250000.5"],
      ["12,50", "12.50"],
      ["30", "30"],
      ["1h 30", ""],
      ["90 min", "90"],
      ["500 kr", "500"],
      ["5k", "5000"],
      ["(850", ""],
      ["1½", ""],
      ["USD 90", "90"],
      ["Rs. 500", "500"],
      ["12€50", ""],
      ["₹1,25,000", "125000"],
      ["45,00 US-Dollar", "45.00"],
      ["1,3⌫250", "1250"],
      ["1,25⌫⌫250", "1250"],
      ["1,25,⌫0", "1250"],
      ["1,2,⌫50", "1250"],
      ["3,,⌫45,00", "345.00"],
      ["1,25,0⌫000", "125000"],
      ["1,3⌫⌫.250", "1.250"],
      ["12,5⌫0", "12.0"],
      ["1,250⌫", "125"],
      ["1,250,000.5", "1250000.5"],
    ] as const) {
      await amount.press("Control+a");
      for (const key of typed)
        await (key === "⌫" ? amount.press("Backspace") : amount.pressSequentially(key));
      expect(await amount.inputValue(), typed).toBe(read);
    }

    await display!.run("xdotool", "key", "ctrl+w");
    await expect.poll(() => fileDialog.calls().flat()).toContain("--text=Discard unsaved changes?");
    expect(await amount.inputValue()).toBe("1250000.5");

    const question = page.getByRole("alertdialog", { name: "Unsaved changes" });
    for (const answer of ["Escape", "Enter"]) {
      await page.keyboard.press("Escape");
      await question.waitFor();
      await page.keyboard.press(answer);
      await question.waitFor({ state: "detached" });
      expect(await amount.inputValue()).toBe("1250000.5");
      await expect.poll(() => amount.evaluate((field) => field === document.activeElement)).toBe(true);
    }
    await page.keyboard.press("Escape");
    await question.getByRole("button", { name: "Discard changes" }).click();
    await amount.waitFor({ state: "detached" });
  },
);
