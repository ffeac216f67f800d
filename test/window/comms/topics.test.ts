import { addSampleTopic } from "@test/stand-ins/comms/sample-topic";
import { browserThatHears } from "@test/stand-ins/speech/microphone";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { setEnv } from "@test/support/stand-ins";
import { expect, test } from "vitest";
import { openComms } from "./open-comms";

async function openTopics() {
  const app = await openComms();
  const { main, comms, openSection } = app;
  // The index exists once the app is open, and the topic has to be in it before the list is shown.
  addSampleTopic(comms.indexPath);
  const open = async () => {
    await openSection("Projects & topics");
    await main.getByRole("button", { name: "Topics", exact: true }).click();
  };
  await open();
  return {
    ...app,
    open,
    button: (name: string | RegExp) => main.getByRole("button", { name }),
    // Gives a locator and doesn't wait. The first match is taken because words can stand in
    // several places, and Playwright refuses to act on more than one.
    text: (words: string | RegExp) => main.getByText(words).first(),
  };
}

test.runIf(canHaveKeyring)(
  "the user makes a group a topic, and accepts what is proposed for one",
  async () => {
    const { page, main, comms, pageErrors, button, text } = await openTopics();
    // The operation is named in the JSON on standard input, not in the arguments. Runs of other
    // commands add an empty list and so drop out.
    const operations = () =>
      comms.runs().flatMap(({ args, input }) => (args[0] === "topics" ? [JSON.parse(input).op] : []));

    // By keyboard.
    await page.setViewportSize({ width: 800, height: 820 });
    await button("New kitchen").press("Enter");
    await expect.poll(() => main.getByLabel("Topic name").inputValue()).toBe("New kitchen");
    await main.getByLabel("Find messages to associate").fill("dates");
    await page.keyboard.press("Enter");
    await main.getByRole("checkbox").first().press("Space");
    // Enter in the name field submits the form together with the message ticked above.
    await main.getByLabel("Topic name").press("Enter");
    await text("Topic creation awaits your review.").waitFor();
    await expect.poll(() => page.evaluate(() => document.activeElement?.textContent)).toBe("New kitchen");
    // Nothing is selected at first, so accepting takes a deliberate choice.
    expect(await button("Accept selected changes").isDisabled()).toBe(true);
    await main.getByRole("checkbox", { name: "New kitchen" }).press("Space");
    await button("Accept selected changes").press("Enter");
    await text(/^Last reviewed account · version 1/).waitFor();
    await button("Edit topic and source links").press("Enter");
    await main.getByLabel("Topic name").fill("Garden house");
    await page.keyboard.press("Enter");
    await button("Changes to review (1)").waitFor();
    // Just the last four are compared, in order: the edit is recorded and proposed, then the view
    // is read anew. The wait above makes sure that they have run.
    expect(operations().slice(-4)).toEqual(["feedback", "propose", "list", "show"]);

    // What isn't accepted waits in a packet of its own.
    await page.setViewportSize({ width: 1280, height: 820 });
    await button("Topics").click();
    await button("Lisbon in spring").click();
    await button("Changes to review (1)").click();
    await button("Edit proposed changes").click();
    await main.getByRole("textbox", { name: "Correction" }).first().fill("We take the early flight.");
    await button("Save edited proposal").click();
    await text("Source-reported · reviewed interpretation").waitFor();
    await button("Changes to review (1)").click();
    await main.getByRole("checkbox", { name: "We take the early flight." }).click();
    await button("Accept selected changes").click();
    await text("We take the early flight.").waitFor();
    // One change was accepted, and the button is back with the rest.
    await button("Changes to review (1)").waitFor();
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    expect(pageErrors).toEqual([]);
  },
);

test.runIf(canHaveKeyring)("what the user said about a topic outlives a lost connection", async () => {
  // Set before the app is opened by openTopics, so that it is in place when the recording starts.
  setEnv({ ORU_DESKTOP_BROWSER: browserThatHears(60) });
  const { page, main, service, pageErrors, open, button, text } = await openTopics();
  // Gives false for a failed reply and undefined without a status, so the poll below goes on until
  // the first workspace is connected.
  const availability = () =>
    page.evaluate(async () => {
      const reply = await oruDesktop.hosted.status((await oruDesktop.workspace.list())[0]!.id);
      return reply.ok && reply.value?.availability;
    });
  await button("Lisbon in spring").click();
  await button("Explain or correct").click();
  await button("Record explanation").click();
  await button("Stop recording").waitFor();
  // Stopped while the recording runs, so that there is nowhere to save it when it ends.
  await service.kill();
  // There has to be something to hear.
  await page.waitForTimeout(500);
  await button("Stop recording").click();
  await text(/^Open your connected personal workspace/).waitFor();
  await service.restart();
  await expect.poll(availability, { timeout: 10_000 }).toBe("connected");

  // Leaving the view and coming back shows that the recording doesn't depend on the view staying
  // open.
  await button("Back to Comms").click();
  await open();
  await button("Lisbon in spring").click();
  await text("Recording is not yet saved. Keep this view open and retry.").waitFor();
  // Saving comes first, since the transcription works on the saved recording.
  await button("Retry saving audio").click();
  await button("Transcribe saved recording").click();
  await text("The deposit is paid. We still need the train tickets.").waitFor();
  expect(await seriousAccessibilityFaults(page)).toEqual([]);

  // A day without a time would be no deadline.
  await text("Manual correction").click();
  await main.getByRole("textbox", { name: "Correction" }).fill("Buy the tickets.");
  // Eight digits fill month, day and year, and leave the time blank. The browser takes such a
  // field as incomplete, whereas the value filled in below has both parts.
  await main.getByLabel(/^Deadline/).pressSequentially("01052027");
  await button("Add correction card").click();
  expect(await main.getByRole("checkbox").count()).toBe(0);
  await main.getByLabel(/^Deadline/).fill("2027-01-05T09:00");
  await button("Add correction card").click();
  await main.getByRole("checkbox", { name: "Buy the tickets." }).waitFor();

  await button("Suggest corrections").click();
  await main.getByRole("checkbox", { name: "The deposit is paid." }).click();
  await button("Create review packet").click();
  // The same sample topic showed 1 in the test before, so the new packet has been added to what
  // was waiting.
  await button("Changes to review (2)").waitFor();

  await button("Sources").click();
  await button("Open rich conversation reader").first().click();
  await button("Add a task from this conversation").click();
  // Typed without naming a field, which works only if opening the form has moved the focus into
  // it.
  await page.keyboard.type("Ask for the museum");
  await page.keyboard.press("Enter");
  await button("Add a task from this conversation").waitFor();
  await button("Back to feeds").click();
  await button("Brief preview").click();
  await button("Generate private preview").click();
  await button("Lisbon in spring").first().click();
  await text(/^Last reviewed account · version 2/).waitFor();
  expect(pageErrors).toEqual([]);
});
