/*
 * Runs a planning council from the request to the approved plan, with scripted consultants and a
 * scripted engine, and checks what happens to the user's words on the way. A request or a wish for
 * changes must survive a cancelled run, a failed revision and a reload, and be gone once it has
 * been used. Holds and scripts decide what the next run answers, so they are set before the step
 * that starts it. The second test covers an engine that was stopped.
 */
import { installConsultants } from "@test/support/consultants";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { expectAccessible, openChat } from "./open-chat";

const settings = { council: { enabled: true, consensusMode: "arbiter" } };

test("a council run, from the request over a failed and a good revision to the approved plan", async () => {
  const codex = { plan: "Round at the end" };
  // Each list is used up run by run: one consultant hangs in the first and fails in the second,
  // the other gives the same plan twice.
  installConsultants({ claude: [{ hang: true }, { exit: 1, stderr: "No credit" }], codex: [codex, codex] });
  const { page, pageErrors, engine, box, button, messages, press, expectText, showTechnicalDetails } =
    await openChat({
      settings,
      script: { oneShots: [{ text: "First plan", hold: "plan" }] },
    });
  await showTechnicalDetails();
  await box.fill("hello");
  await box.press("Enter");
  await page.getByRole("log").getByText("You said: hello").waitFor();
  await box.fill("Fix the rounding");
  await button("Plan with Council").click();
  await button("Trust workspace").click();
  await expectText("");
  // The request now belongs to the run, so no draft of it may be left behind.
  expect(await page.evaluate(() => localStorage.getItem("oru-desktop.composer-drafts"))).toBeNull();
  await page.getByRole("region", { name: "Codex" }).getByText("Round at the end").waitFor();
  await button("Cancel").click();
  await button(/^Council planning/).waitFor({ state: "detached" });

  // Cancelling gives the request back to the composer.
  await expectText("Fix the rounding");
  await button("Plan with Council").click();
  await page.getByRole("region", { name: "Codex" }).getByText("Round at the end").waitFor();
  expect(await button("Plan with Council").isDisabled()).toBe(true);

  // Held until here, the engine's plan kept the run going while the button was found disabled.
  engine.release("plan");
  // One failed consultant doesn't stop the others from reaching a plan.
  await page.getByText("Oru ✓ · Claude ✕ · Codex ✓").waitFor();
  await expectAccessible(page);

  // Even a small window with a tall composer leaves these two within reach.
  await page.setViewportSize({ width: 800, height: 600 });
  await box.fill("a long draft\n".repeat(20));
  // A trial click fails when something covers the button, so it tests reach without pressing.
  await button(/^Council planning/).click({ trial: true });
  await button("Technical details").click({ trial: true });
  await box.clear();

  const plan = page.getByRole("region", { name: "Consensus plan" });
  const feedback = page.getByPlaceholder("Request changes to the plan…");

  engine.script({ oneShots: [{ exitCode: 1, stderr: "Overloaded" }] });
  await feedback.fill("Add a test");
  await feedback.press("Enter");
  await page.getByText(/Arbiter failed/).waitFor();
  await expectText("");
  // The failed revision leaves the earlier plan in place, and the wish stays in its field even
  // after the reload below.
  expect(await plan.innerText()).toBe("First plan");

  engine.script({ oneShots: [{ text: "Second plan" }] });
  await page.reload();
  expect(await feedback.inputValue()).toBe("Add a test");
  await button("Revise").click();
  await plan.getByText("Second plan").waitFor();
  expect(await feedback.inputValue()).toBe("");
  await page.evaluate((path) => oruDesktop.workspace.create("Other", path), tempDir("other"));
  await page.reload();
  await plan.getByText("Second plan").waitFor();
  // The waiting plan is announced in the other workspace too, with a different word after its
  // state.
  await press("Control+Shift+BracketRight");
  await button(/^Council planning — awaiting-approval project /).waitFor();
  await press("Control+Shift+BracketLeft");
  await button(/^Council planning — awaiting-approval Oru /).waitFor();
  await button("Implement this").click();
  // The whole list is compared: the rounds of planning sent no prompts to the chat, and the plan
  // that goes out is the revised one.
  await expect
    .poll(() => messages("prompt"))
    .toEqual(["hello", expect.stringMatching(/APPROVED PLAN:\nSecond plan$/)]);
  await plan.waitFor({ state: "hidden" });
  expect(pageErrors).toEqual([]);
});

test("without a running engine the council is not offered, and the request stays", async () => {
  const { page, button, expectText, showTechnicalDetails } = await openChat({ settings });
  await page.keyboard.type("Plan this");
  await showTechnicalDetails();
  await page.evaluate(() => oruDesktop.oru.stop());
  // Polled, because the window learns of the stopped engine a moment later.
  await expect.poll(() => button("Plan with Council").isDisabled()).toBe(true);
  expect(await button("Plan with Council").getAttribute("data-tooltip")).toBe(
    "Start Oru/Quon before planning with Council",
  );
  await expectText("Plan this");
});
