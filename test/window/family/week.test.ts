/*
 * Follows the week view in two settings. The first test starts signed in, reads the week, changes
 * an event on the service, and goes on while the service is down and after it is back. The second
 * starts from a plain folder with its own service, keyring and dialog program, and gets the week
 * only by importing a connection. In both, a wait for visible text comes before checks that do not
 * wait themselves.
 */
import { writeFileSync } from "node:fs";
import { delimiter, join } from "node:path";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { launchApp } from "@test/support/app";
import { startHostedService } from "@test/support/hosted-service";
import { canHaveKeyring, startKeyring } from "@test/support/keyring";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { openHousehold } from "./open-household";

test.runIf(canHaveKeyring)(
  "a family looks through its week, follows a change, and stays informed offline",
  async () => {
    const { page, pageErrors, main, sidebar, service, browser } = await openHousehold();
    const button = (name: string) => main.getByRole("button", { name, exact: true });
    // Stands for coming back to the window, upon which the page reads its data again. No real
    // change of focus is needed.
    const returnToWindow = () => page.evaluate(() => window.dispatchEvent(new Event("focus")));

    await main.getByText("6 captured calendar events").waitFor();
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    await main.getByRole("button", { name: /^This week 6/ }).press("Enter");
    const school = main.getByRole("region", { name: "School & activities" });
    await school.getByText("5:00 PM–6:30 PM").waitFor();
    // count() does not wait, so a zero means something only because the line before has seen the
    // week drawn.
    expect(await main.getByText("The plumber comes").count()).toBe(0);
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    await school.getByRole("button", { name: "Open in Google Calendar" }).first().click();
    await expect.poll(() => browser.calls().flat().at(-1)).toMatch("https://calendar.google.com/");

    await button("Piano recital").press("Enter");
    const preview = page.getByRole("complementary", { name: "Preview reference" });
    await preview.getByRole("heading", { name: "Piano recital" }).waitFor();
    await page.keyboard.press("Escape");
    const { records } = await service.state();
    const recital = records.find(({ id }) => id === "event-recital")!;
    // The other values are sent along unchanged, so the event keeps its time and place in the week
    // and only its name differs.
    await service.record(recital.entity, recital.id, { ...recital.values, name: "Cello recital" });
    await returnToWindow();
    await button("Cello recital").waitFor();

    await service.kill();
    await button("Refresh view").first().click();
    await main
      .getByText(/^The record service is offline/)
      .first()
      .waitFor();
    // What was read last stays on show while the service is away. The message is added to it and
    // does not replace it.
    expect(await button("Cello recital").isVisible()).toBe(true);
    await service.restart();
    await button("Next family week").press("Enter");
    await main.getByText("No grocery outline for this week yet.").waitFor();
    await button("Grandma stays for the weekend").waitFor();
    // Two parts of the view have no events next week, although Grandma's visit is shown elsewhere
    // in it.
    expect(await main.getByText("No events captured here for this week.").count()).toBe(2);
    await button("This Week").press("Enter");
    await button("Open weekly proposal").click();
    await main.getByRole("heading", { name: "Groceries", level: 1 }).waitFor();

    await sidebar.getByText("Family", { exact: true }).click();
    await sidebar.getByRole("button", { name: "People" }).click();
    await main.getByRole("button", { name: "Ada Example" }).waitFor();
    await button("Open private contacts").click();
    await page.locator("[aria-current=page]", { hasText: "Communications" }).waitFor();
    expect(pageErrors).toEqual([]);
  },
);

test.runIf(canHaveKeyring)(
  "a folder's workspace shows the week once its connection is imported",
  async () => {
    const service = await startHostedService({ profile: "family" });
    const bin = tempDir("bin");
    const notes = join(tempDir("files"), "notes.json");
    writeFileSync(notes, "{}");
    const fileDialog = standInProgram(bin, "zenity", { stdout: notes });
    const env = { ...service.env, ...(await startKeyring()), PATH: bin + delimiter + process.env.PATH };
    const { page, pageErrors } = await launchApp({ env, workspace: tempDir("household") });
    // The session storage outlives a reload. Writing to it only as the page goes away keeps the
    // running page from overwriting the value before then.
    await page.evaluate(() =>
      window.addEventListener("pagehide", () => sessionStorage.setItem("oru-desktop.view", "family")),
    );
    await page.reload();

    const connect = page.getByRole("button", { name: "Import Zol connection" });
    await connect.click();
    // The first file holds just {}, which is proper JSON but no connection. It must be refused
    // with a message, and the button must work again for the second file.
    await page.getByText("This configuration is invalid").waitFor();
    fileDialog.answerWith({ stdout: service.credentialFile });
    await connect.press("Enter");
    await page.getByRole("button", { name: "Piano recital" }).waitFor();
    await page.getByLabel("Workspace", { exact: true }).selectOption({ label: "Choose a workspace" });
    // With no workspace chosen the week must be gone, along with its button.
    expect(await page.getByRole("button", { name: "Refresh view" }).count()).toBe(0);
    expect(pageErrors).toEqual([]);
  },
);
