import { delimiter } from "node:path";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { launchApp } from "@test/support/app";
import { startHostedService } from "@test/support/hosted-service";
import { canHaveKeyring, startKeyring } from "@test/support/keyring";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { folderWith } from "@test/window/composer/open-chat";
import { openFiles } from "@test/window/files/open-files";
import type { Page } from "playwright-core";
import { describe, expect, test } from "vitest";

/** The hosted service, a keyring, and a browser that only notes what it should show. */
async function prepare() {
  const service = await startHostedService();
  const bin = tempDir("bin");
  const browser = standInProgram(bin, "xdg-open");
  const env = { ...(await startKeyring()), ...service.env, PATH: bin + delimiter + process.env.PATH };
  return { service, browser, env };
}

const connecting = (page: Page) => page.getByRole("dialog", { name: "Connect to Morlex" });

describe.runIf(canHaveKeyring)("with a keyring", () => {
  test("a new user is denied, tries again, loses the network, and arrives in the chosen workspace", async () => {
    const { service, browser, env } = await prepare();
    const { page, pageErrors } = await launchApp({ env });
    const dialog = connecting(page);
    // The dialog's text has to appear before the state is read, and the last entry then belongs to
    // the latest attempt.
    async function waitingCode() {
      await dialog.getByText("Waiting for you in the browser").waitFor();
      return (await service.state()).signIns.at(-1)!.userCode;
    }

    await page.getByRole("button", { name: "Sign in to Morlex" }).click();
    await service.deny(await waitingCode());
    await dialog.getByText(/^This connection was denied/).waitFor();
    expect(await seriousAccessibilityFaults(page)).toEqual([]);

    await dialog.getByRole("button", { name: "Try again" }).press("Enter");
    // The code is from before the outage and is approved after the restart, so one attempt has to
    // outlive the loss of the service.
    const code = await waitingCode();
    // One call for the denied attempt and one for the retry.
    await expect.poll(browser.calls).toHaveLength(2);
    await service.kill();
    // Restarting before the alert shows could let the outage pass unnoticed by the page.
    await dialog.getByRole("alert").waitFor();
    await service.restart();
    await service.approve(code);
    await page.locator("[data-view=project]").waitFor();
    await page.getByRole("button", { name: /^Example Travel Current workspace/ }).waitFor();
    expect(await page.evaluate(() => oruDesktop.workspace.getActive())).toMatchObject({ kind: "hosted" });
    expect(pageErrors).toEqual([]);
  });

  test("whose sign-in has ended signs in again from the header, and stays where they are", async () => {
    const { service, env } = await prepare();
    const { page, pageErrors } = await launchApp({ env });
    const approve = async () => {
      await connecting(page).getByText("Waiting for you in the browser").waitFor();
      await service.approve((await service.state()).signIns.at(-1)!.userCode);
    };
    const entry = page.locator("[data-sidebar]").getByRole("button", { name: "Trips" });
    await page.getByRole("button", { name: "Sign in to Morlex" }).click();
    await approve();
    await entry.click();
    const crumb = page.locator("header [aria-current=page]", { hasText: "Trips" });
    await crumb.waitFor();

    await service.revoke();
    // The sign-in ends at the service alone; this event is the test's one act in the page before
    // it expects the button to sign in again.
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    const again = page.getByRole("button", { name: "Sign in again" });
    await again.waitFor();
    await page.getByText("Sign in to Morlex again to continue.").first().waitFor();
    // The sidebar entry and, after the new sign-in, the breadcrumb must still be there: the user
    // has not been moved away from Trips.
    await entry.waitFor();
    await again.click();
    await approve();
    await page.getByRole("button", { name: /^Connected/ }).waitFor();
    await connecting(page).waitFor({ state: "detached" });
    await crumb.waitFor();
    expect(pageErrors).toEqual([]);
  });

  test("who connects another workspace is asked about unsaved text first, and can stay", async () => {
    const { service, env } = await prepare();
    const project = folderWith({ "a.txt": "" });
    const { page, open, editor, question, button } = await openFiles(project, {}, env);
    await open("a.txt");
    // The text is typed but not saved, which is what the question further on is about.
    await editor.fill("mine");
    await page.getByRole("button", { name: /Current workspace/ }).click();
    await button("Connect to Morlex").click();
    await connecting(page).getByText("Waiting for you in the browser").waitFor();
    await service.approve((await service.state()).signIns.at(-1)!.userCode);

    // The approval alone does not switch the workspace. Declining leads back to the connection
    // dialog, which offers another try.
    await question.getByRole("button", { name: "Keep editing" }).click();
    await connecting(page).getByRole("button", { name: "Try again" }).waitFor();
    await page.keyboard.press("Escape");
    // The hosted workspace can be chosen by now although the switch was declined, and the typed
    // text has to outlast both presses of Escape.
    await button(/^Example Travel/).waitFor();
    await page.keyboard.press("Escape");
    expect(await editor.innerText()).toBe("mine");
  });
});
