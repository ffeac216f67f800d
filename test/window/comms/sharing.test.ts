/*
 * Covers the two ways messages leave a conversation: a group shared with a client's team, and
 * picked messages copied to the assistant's memory. In both the user has to approve first, and the
 * tests read the state of the service to see what arrived there, since the window might claim
 * more. Faults and a killed service are put between the steps, so each click depends on the fault
 * set just before it. The second test also changes the owner recorded on disk and expects to be
 * turned away.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openComms } from "./open-comms";

const BATCHES = "/api/v2/enterprise/client-conversations/*";

test.runIf(canHaveKeyring)("a group is shared with its client's team, and taken back", async () => {
  const { page, main, service, openSection, results, pageErrors } = await openComms("agency");
  const button = (name: string | RegExp) => main.getByRole("button", { name });
  const status = (text: RegExp) => main.getByRole("status").getByText(text).waitFor();
  const focused = () => page.evaluate(() => document.activeElement?.textContent);
  // Reduces what the service holds to pairs such as ["p_dunn", 45], so that an empty list means
  // nothing is shared.
  const shared = async () =>
    (await service.state("agency")).sharedConversations.map(({ partnerId, messages }) => [
      partnerId,
      messages.length,
    ]);

  await openSection("Conversations");
  await results.getByRole("button", { name: "Dunn Family" }).click();
  await button(/^Share this group/).press("Enter");
  await expect.poll(focused).toBe("Close");
  await main.getByText(/^45 readable messages/).waitFor();
  const team = main.getByLabel("Client engagement with a named team");
  expect(await team.locator("option").allTextContents()).toEqual([
    "Choose client",
    "The Dunn family · Family travel",
  ]);
  await team.selectOption({ index: 1 });
  // Choosing the client isn't enough, the approval is needed too.
  expect(await button("Attach and sync").isDisabled()).toBe(true);
  await main.getByRole("checkbox", { name: /^I approve sharing/ }).press("Space");
  // Approving sends nothing by itself.
  expect(await shared()).toEqual([]);
  expect(await seriousAccessibilityFaults(page)).toEqual([]);

  // Refused, it can be tried again at once.
  await service.fault({ path: "/*", method: "POST", mode: "refuse", status: 403 });
  await button("Attach and sync").press("Enter");
  await main.getByText(/^This connection was denied/).waitFor();
  await expect.poll(focused).toBe("Attach and sync");
  // Limited to the path of the message batches, the fault lets the attaching through and stops the
  // first sync. That gives the state between the two: attached, but not yet synced.
  await service.fault({ path: BATCHES, method: "POST", mode: "refuse", status: 503 });
  // Reaches the attach button because the focus was just found to be back on it.
  await page.keyboard.press("Enter");
  await status(/^Conversation attached. Initial sync is pending/);
  await main.getByText("Shared with The Dunn family · last synced not yet").waitFor();
  await button("Sync now").click();
  await status(/^Sync complete/);
  // The count equals the 45 readable messages announced before sharing, so the failed sync neither
  // lost nor doubled any.
  expect(await shared()).toEqual([["p_dunn", 45]]);

  await main.getByRole("checkbox", { name: /^Remove the shared/ }).check();
  await button(/^Detach/).press("Enter");
  await status(/^Conversation detached/);
  expect(await shared()).toEqual([]);
  await button("Close").press("Enter");
  await expect.poll(focused).toMatch(/^Share this group/);
  expect(pageErrors).toEqual([]);
});

test.runIf(canHaveKeyring)(
  "Sefa remembers the picked messages, once the service can be reached",
  async () => {
    const { page, main, service, dataDir, openSection, results, pageErrors } = await openComms();
    const button = (name: string | RegExp) => main.getByRole("button", { name });
    // Keeps what follows the first ": " of a value. A message that contained ": " itself would be
    // cut there.
    const memories = async () => (await service.state()).memories.map(({ value }) => value.split(": ")[1]);

    await openSection("Conversations");
    await results.getByRole("button", { name: "Dunn Family" }).click();
    await button("Remember in Sefa…").press("Enter");
    const messages = main.getByRole("group", { name: "Choose messages to remember" }).getByRole("checkbox");
    // all() doesn't wait, so without this line the loop could run over an empty list and leave
    // every message picked.
    await messages.first().waitFor();
    for (const message of (await messages.all()).slice(2)) await message.uncheck();
    const approval = main.getByRole("checkbox", { name: /^I approve copying/ });
    await approval.check();

    // The workspace is signed in, the personal space not yet.
    await button("Remember selected (2)").click();
    await button("Reconnect personal access").press("Enter");
    await button("Open browser").waitFor();
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    // Takes the place of the user in the browser: the latest sign-in is the one the window has
    // just started.
    await service.approve((await service.state()).signIns.at(-1)!.userCode, "personal");
    await button("Open browser").waitFor({ state: "detached" });

    await service.kill();
    await button("Remember selected (2)").click();
    await main.getByText("Saved 2 messages for retry when the connection returns.").waitFor();
    await service.restart();
    // Being back is not enough for the service to have got the messages; they arrive with the next
    // click.
    expect(await memories()).toEqual([]);
    await approval.check();
    await button("Remember selected (2)").click();
    await main.getByText("Saved 2 messages to your private assistant memory.").waitFor();
    // Two entries and not four: the messages saved for retry and those sent now don't pile up.
    expect(await memories()).toEqual(["Who brings the salad on Sunday?", "I can do it."]);

    // The messages on this computer are somebody else's.
    writeFileSync(join(dataDir, "private-comms-owner.v1"), "0".repeat(64));
    // The owner was changed while the app was running. Closing the panel and opening it again
    // makes it look once more.
    await button("Close").click();
    await button("Remember in Sefa…").click();
    await main.getByText("Private Comms belongs to another Oru account on this computer").waitFor();
    expect(pageErrors).toEqual([]);
  },
);
