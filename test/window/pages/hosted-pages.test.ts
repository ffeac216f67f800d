import { canHaveKeyring } from "@test/support/keyring";
import { launchSignedIn } from "@test/support/signed-in-app";
import { expect, test } from "vitest";
import { pagesOf } from "./open-pages";

test.runIf(canHaveKeyring)(
  "what was typed into a hosted page outlives an outage in the middle of a save, and a restart",
  async () => {
    const app = await launchSignedIn("travel", { display: true });
    const { service } = app;
    const pages = pagesOf(app);
    const { page, status, pageErrors } = pages;
    await page.locator("[data-sidebar]").getByText("Example Travel").waitFor();
    await pages.openSection();
    await pages.addPage("Ferry");
    await page.keyboard.type("The early one");
    await status("Draft on this device · Shared agency workspace");
    await page.keyboard.press("Control+s");
    await status("Saved to Morlex · Shared agency workspace");

    await page.keyboard.type(" is calm");
    await service.kill();
    await page.keyboard.press("Control+s");
    await page.getByText("Morlex is offline. Your draft remains on this device.").waitFor();
    // The page learns of the outage when the user comes back to the window.
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    await page.getByText("An unfinished draft is saved on this device.").waitFor();
    await page.locator("[data-sidebar]").getByRole("button", { name: "Trips", exact: true }).click();
    await pages.openSection();
    await page.locator("li[data-page]").getByText("Ferry").waitFor();
    await page.getByText("Morlex is offline. Your draft remains on this device.").waitFor();
    await pages.editor.getByText("The early one").waitFor();
    await service.restart();

    const again = pagesOf(await pages.restart());
    await again.openSection();
    await again.page.getByText("An unfinished draft is saved on this device.").waitFor();
    await expect.poll(() => again.editor.innerText()).toBe("The early one");
    expect(await again.editor.getAttribute("contenteditable")).toBe("false");
    await again.button("Resume draft").click();
    await again.editor.getByText("The early one is calm").waitFor();
    await again.button("Save page").click();
    await again.page.getByText("This save was interrupted.").waitFor();

    await again.button(/^Connected/).click();
    await again.button("Connections").click();
    await again.button("Resume save").click();
    await again.button("Resume save").waitFor({ state: "detached" });
    await again.openSection();
    await again.button("Resume draft").click();
    await again.status("Saved to Morlex");
    expect(await again.editor.innerText()).toBe("The early one is calm");
    expect([...pageErrors, ...again.pageErrors]).toEqual([]);
  },
);
