import { delimiter } from "node:path";
import { launchApp } from "@test/support/app";
import { startHostedService } from "@test/support/hosted-service";
import { canHaveKeyring, startKeyring } from "@test/support/keyring";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { pagesOf } from "./open-pages";

test.runIf(canHaveKeyring)(
  "what was typed into a hosted page outlives an outage in the middle of a save, and a restart",
  async () => {
    const service = await startHostedService();
    const bin = tempDir("bin");
    standInProgram(bin, "xdg-open");
    const env = { ...(await startKeyring()), ...service.env, PATH: bin + delimiter + process.env.PATH };
    const pages = pagesOf(await launchApp({ env, display: true }));
    const { page, button, status, pageErrors } = pages;
    await button("Sign in to Morlex").click();
    await page.getByText("Waiting for you in the browser").waitFor();
    await service.approve((await service.state()).signIns.at(-1)!.userCode);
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
