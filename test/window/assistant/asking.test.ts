import { delimiter } from "node:path";
import { browserThatHears } from "@test/stand-ins/speech/microphone";
import { says, startTranscriptionService } from "@test/stand-ins/speech/transcription-service";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { startHostedService } from "@test/support/hosted-service";
import { canHaveKeyring, startKeyring } from "@test/support/keyring";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { askedAssistant } from "../../stand-ins/engine/assistant-prompt";
import { addPage, openAssistant } from "./open-assistant";

/** The browser records in pieces of 60 ms: a question that ends before the first one is empty, and refused. */
const SPEAKING_MS = 500;

test.runIf(canHaveKeyring)(
  "typed and spoken questions are answered from a page and a record, and a drafted change opens in the review",
  async () => {
    const service = await startHostedService({ autoApprove: true });
    const speech = await startTranscriptionService(says("Where do the Riveras live?"));
    const bin = tempDir("bin");
    standInProgram(bin, "xdg-open");
    // The printed path is the folder that “Open a folder…” gets below, hence the wait for a
    // workspace name that starts with shop.
    standInProgram(bin, "zenity", { stdout: tempDir("shop") });
    const sefa = await openAssistant(
      {},
      {
        env: {
          ...service.env,
          ...speech.env,
          ...(await startKeyring()),
          ORU_DESKTOP_BROWSER: browserThatHears(5),
          PATH: bin + delimiter + process.env.PATH,
        },
        ignoreNetwork: true,
      },
    );
    const { page, panel, button, engine } = sefa;
    await page.getByRole("button", { name: "Sign in to Morlex" }).click();
    await page.locator("[data-sidebar]").getByText("Example Travel").waitFor();
    await addPage(page, "Crossing", "The ferry leaves at noon.");

    const reference = service.reference("client", "client-rivera");
    const rename = { kind: "record", id: "a", action: "update", reference, values: { city: "Porto" } };
    const group = { id: "Move", title: "Move", dependsOn: [], changes: [rename] };
    // The words ferry, Riveras and Porto each occur in just one of the questions, so each question
    // has a turn of its own.
    engine.script({
      turns: [
        {
          match: askedAssistant("ferry"),
          steps: [
            { tool: { name: "workspace_content", args: { id: "crossing" } } },
            { say: "Your page says {{result.body}}" },
          ],
        },
        {
          match: askedAssistant("Riveras"),
          steps: [
            { tool: { name: "workspace_record", args: { reference } } },
            { say: "In {{result.record.values.city}}." },
          ],
        },
        {
          match: askedAssistant("Porto"),
          steps: [
            { tool: { name: "workspace_propose_changes", args: { title: "To Porto", groups: [group] } } },
            { say: "I drafted it." },
          ],
        },
      ],
    });

    await sefa.open();
    expect(await sefa.ask("When does the ferry leave?")).toContain("The ferry leaves at noon.");

    // This text stays in the field while another question is spoken and sent, and must still be
    // there after the answer.
    await sefa.field.fill("half a thought");
    await button("Speak to Sefa").press("Enter");
    await panel.getByText("Listening…").waitFor();
    // 500 ms hold eight whole pieces of 60 ms, so the recording has something to send.
    await page.waitForTimeout(SPEAKING_MS);
    await button("Finish speaking and send").press("Enter");
    // Lisbon stands nowhere in the script: it comes out of the record through the tool's result.
    await panel.getByText("In Lisbon.").waitFor();
    expect(await sefa.field.inputValue()).toBe("half a thought");

    // The conversation comes along to another workspace, and its sources lead back into theirs.
    const activeName = () => page.evaluate(async () => (await oruDesktop.workspace.getActive())?.name);
    await page.getByRole("button", { name: /Current workspace/ }).click();
    await page.getByRole("button", { name: "Open a folder…" }).click();
    await expect.poll(activeName).toMatch(/^shop/);
    await panel.getByText("1 source read").last().click();
    await button("Rivera family").press("Enter");
    await page.locator("main").getByRole("heading", { name: "Rivera family" }).waitFor();
    // Following the source has switched back to the workspace that holds the record, which the
    // change drafted next refers to.
    expect(await activeName()).toBe("Example Travel");

    await sefa.ask("They move to Porto");
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    await button(/^Review/).press("Enter");
    await page.getByRole("dialog").getByText("Porto").first().waitFor();
    expect(sefa.pageErrors).toEqual([]);
  },
);
