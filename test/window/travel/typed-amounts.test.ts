import { canShowWindows } from "@test/support/display";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openTrip } from "./open-trip";

test.skipIf(!canHaveKeyring || !canShowWindows)(
  "a typed comma is read as it is meant, and the window asks before it closes over a typed form",
  async () => {
    const { page, display, fileDialog, button } = await openTrip({ display: true });
    await button("Finance").click();
    await button("Record payment").first().click();
    const amount = page.getByRole("dialog").getByLabel("Amount");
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
      ["1,250,000.5", "1250000.5"],
    ] as const) {
      await amount.press("Control+a");
      await amount.pressSequentially(typed);
      expect(await amount.inputValue(), typed).toBe(read);
    }

    await display!.run("xdotool", "key", "ctrl+w");
    await expect.poll(() => fileDialog.calls().flat()).toContain("--text=Discard unsaved changes?");
    expect(await amount.inputValue()).toBe("1250000.5");
    await page.keyboard.press("Escape");
    await amount.waitFor({ state: "detached" });
  },
);
