/*
 * Drives the real window against a hosted service run by the test and checks that typed text
 * survives trouble: a slow save, a dropped one, a killed service, a restart, and the move of a
 * local folder's page to the service. The first test is one long story in which each step builds
 * on the state left by the one before, so its order matters. Text goes in through the window,
 * faults are set on the service, and results are read from status lines, the editor or the store.
 * Both tests are skipped where no keyring can run.
 */
import { delimiter } from "node:path";
import { startHostedService } from "@test/support/hosted-service";
import { canHaveKeyring, startKeyring } from "@test/support/keyring";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { launchSignedIn } from "@test/support/signed-in-app";
import { expect, test } from "vitest";
import { openPages, pagesOf } from "./open-pages";

test.runIf(canHaveKeyring)(
  "what was typed into a hosted page outlives an outage in the middle of a save, and a restart",
  async () => {
    const app = await launchSignedIn("travel", { display: true });
    const { service } = app;
    const pages = pagesOf(app);
    const { page, status, pageErrors } = pages;
    await page.locator("[data-sidebar]").getByText("Example Travel").waitFor();
    await pages.openSection();
    await pages.addPage("Buses");
    await page.keyboard.press("Control+s");
    await status("Saved to Morlex · Shared agency workspace");
    await pages.addPage("Ferry");
    await page.keyboard.type("The early one");
    await status("Draft on this device · Shared agency workspace");
    // The row still bears the default name, since the title "Ferry" has so far been typed but not
    // saved.
    await page
      .locator("li > .row[aria-description='Draft on this device']")
      .getByText("Untitled page")
      .waitFor();
    // While a save is on its way, the next page is written, saved and left.
    await service.fault({ path: "/api/v1/oru/content/agency/rpc/command", mode: "delay", ms: 1500 });
    await page.keyboard.press("Control+s");
    const row = (name: string) => page.locator("li[data-page]").getByText(name, { exact: true });
    await row("Buses").click();
    await pages.editor.click();
    await page.keyboard.type("Line 4");
    await page.keyboard.press("Control+s");
    await row("Ferry").click();
    // Whoever comes back before the answer writes on.
    await pages.editor.getByText("The early one").click();
    // Ferry's own save was delayed by 1500 ms and may still be unanswered here. An answer that
    // carries the shorter text must not wipe out what is typed now.
    await page.keyboard.press("End");
    await page.keyboard.type(" is calm");
    // Buses was edited and saved while Ferry's save was under way, so its text must reach the
    // store although the user has already left it.
    await expect.poll(async () => (await pages.stored("Buses")).body).toBe("Line 4\n");

    const offline = page.getByText("Morlex is offline. Your draft remains on this device.");
    await service.fault({ path: "/api/v1/oru/content/agency/rpc/command", mode: "drop-before" });
    await page.keyboard.press("Control+s");
    // At once, and not after another request that may wait as long.
    await offline.waitFor();
    // The last content request must be the save itself. A reload sent after the failed save would
    // show up here with another path.
    const requests = (await service.log()).filter(({ path }) => path.includes("/content/"));
    expect(requests.at(-1)?.path).toMatch(/command$/);
    await service.kill();
    await page.keyboard.press("Control+s");
    await offline.waitFor();
    // The page learns of the outage when the user comes back to the window.
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    await page.getByText("An unfinished draft is saved on this device.").waitFor();
    // Leaving the section and coming back makes the page be shown anew while the service is down,
    // so both the row and the text have to come from what the device holds.
    await page.locator("[data-sidebar]").getByRole("button", { name: "Trips", exact: true }).click();
    await pages.openSection();
    await page.locator("li[data-page]").getByText("Ferry").waitFor();
    await page.getByText("Morlex is offline. Your draft remains on this device.").waitFor();
    await pages.editor.getByText("The early one").waitFor();
    await service.restart();

    // Locators belong to the window they were made for, so the restarted app needs its own set.
    const again = pagesOf(await pages.restart());
    await again.openSection();
    await again.page.getByText("An unfinished draft is saved on this device.").waitFor();
    // Until the draft is resumed, the page shows the shorter text, without " is calm", and can't
    // be edited.
    await expect.poll(() => again.editor.innerText()).toBe("The early one");
    expect(await again.editor.getAttribute("contenteditable")).toBe("false");
    await again.button("Resume draft").click();
    await again.editor.getByText("The early one is calm").waitFor();
    await again.button("Save page").click();
    await again.page.getByText("This save was interrupted.").waitFor();

    // The interrupted save has to be finished under Connections first. Only then does resuming the
    // draft lead to a saved page.
    await again.button(/^Connected/).click();
    await again.button("Connections").click();
    await again.button("Resume save").click();
    await again.button("Resume save").waitFor({ state: "detached" });
    await again.openSection();
    await again.button("Resume draft").click();
    await again.status("Saved to Morlex");
    expect(await again.editor.innerText()).toBe("The early one is calm");

    // Whoever is quicker than the search gets what the words say, not what was found for fewer of them.
    await again.editor.press("Control+End");
    // A bare "@" offers Ferry. The rest of the word and Enter follow without a wait for a new
    // list, so a stale list would insert Ferry instead of Workspace.
    await again.page.keyboard.type(" @");
    await again.page.getByRole("option", { name: /^Ferry/ }).waitFor();
    await again.page.keyboard.type("Workspace");
    await again.page.keyboard.press("Enter");
    await again.editor.getByRole("button", { name: "Workspace", exact: true }).waitFor();
    expect([...pageErrors, ...again.pageErrors]).toEqual([]);
  },
);

/** A folder whose workspace can be connected to the service, in a window. */
async function openConnectable() {
  const service = await startHostedService({ autoApprove: true });
  const bin = tempDir("bin");
  standInProgram(bin, "xdg-open");
  const env = { ...service.env, ...(await startKeyring()), PATH: bin + delimiter + process.env.PATH };
  const pages = await openPages({ env, ignoreNetwork: true });
  // Starts the connection, then asks every 100 ms until a reply fails or carries a value. An ok
  // reply without a value means to go on waiting, and the loop has no limit of its own. The origin
  // is handed over as an argument because the function runs in the window and can't see this
  // scope.
  const connect = () =>
    pages.page.evaluate(async (origin) => {
      const { hosted, workspace } = window.oruDesktop;
      const { id } = (await workspace.getActive())!;
      await hosted.start(id, origin);
      for (;;) {
        const reply = await hosted.poll(id);
        if (!reply.ok || reply.value) return reply;
        await new Promise((resolve) => setTimeout(resolve, 100));
      }
    }, service.origin);
  return { ...pages, service, connect };
}

test.runIf(canHaveKeyring)("what was typed into a folder's page moves to Morlex with it", async () => {
  const { page, button, stored, connect, ...pages } = await openConnectable();
  await pages.addPage("Azores");
  await page.keyboard.type("The early ferry is calm.");
  // The text is deliberately left unsaved, as the question about Azores further down depends on
  // it.
  await pages.status("Unsaved changes · draft retained on this device");
  expect(await connect()).toMatchObject({ ok: true });

  await button(/^Connected/).click();
  await button("Connections").click();
  await page.getByText("Move local content to Morlex").click();
  await button("Review local content").click();
  await button("Shared agency workspace").click();
  await button("Import selected content").click();
  const question = page.getByRole("alertdialog");
  await question.getByText("Azores").waitFor();
  await question.getByRole("button", { name: "Save and move" }).click();
  await page.getByText(/^Saved 2 items to Morlex/).waitFor();
  // The words were never saved by hand, so finding them in the store shows that "Save and move"
  // took the draft along.
  expect((await stored("Azores")).body).toContain("The early ferry is calm.");
});
