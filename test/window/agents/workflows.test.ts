/*
 * Runs a scripted workflow through the chat and checks the panel that follows it, opened by
 * command or from the docked toggle. The shared script leaves one agent waiting, so a run stays
 * active until a test releases or aborts it. Focus is checked after keyboard steps, because
 * opening and closing views must not lose it.
 */
import { expect, test } from "vitest";
import { runsDirectory, writeRun } from "../../stand-ins/engine/workflow-store.js";
import { expectAccessible, expectFocus, openChat } from "../composer/open-chat";

/**
 * The Finder finishes at once and the Checker waits at "checked", so the panel settles at 1/2
 * agents.
 */
const audit = {
  script: "await audit();",
  result: { findings: [{ title: "A cent is lost", line: 3 }] },
  agents: [
    { phase: "Find", label: "Finder", prompt: "Find it.", answer: "Found **two**." },
    { phase: "Check", label: "Checker", hold: "checked" },
  ],
};

test("a run is started from the chat, followed by keyboard, and read when it ends", async () => {
  const { page, box, button, engine, press, pageErrors } = await openChat({
    script: { workflows: { audit } },
  });
  await box.fill("/workflows run audit");
  await press("Enter");
  const panel = page.getByRole("region", { name: "Workflow runs" });
  await panel.getByText("1/2 agents").waitFor();
  await expectAccessible(page);

  await button("audit").press("Enter");
  await expectFocus(button("All workflow runs"));
  await expectAccessible(page);
  await button("Finder").press("Enter");
  await panel.getByText("Find · captured workflow history").waitFor();
  await expectAccessible(page);
  await button("Enable full transcripts for future runs").click();
  await panel.getByText("Enabled globally. Reload Oru before the next workflow run.").waitFor();
  // Going back puts the focus on the agent that was opened, not at the top of the run.
  await button("Back to run").press("Enter");
  await expectFocus(button("Finder"));

  // Lets the Checker finish, which ends the run and makes its result available to read.
  engine.release("checked");
  await panel.getByRole("tab", { name: "Results" }).click();
  await panel.getByText("A cent is lost").waitFor();
  await expectAccessible(page);
  await button("Close workflow runs").press("Enter");
  await expectFocus(box);
  expect(pageErrors).toEqual([]);
});

test("the docked navigator shows this session's runs, aborts one, and closes from outside", async () => {
  const chat = await openChat({ script: { workflows: { audit } } });
  const { page, box, button, press, project, home } = chat;
  // Written straight into the project's run store, outside any chat. The docked navigator must
  // leave it out and list one run, while the plain command at the end shows it.
  writeRun(runsDirectory("oru", project, { HOME: home }), {
    runId: "old",
    workflowName: "of-another-session",
  });
  await box.fill("/workflows run audit");
  await press("Enter");
  await button("audit").waitFor();
  // The command opened the panel itself; it is closed so that the toggle below starts from a
  // closed state.
  await button("Close workflow runs").click();
  await chat.showTechnicalDetails();

  const toggle = button(/^Open workflow runs/);
  const panel = page.getByRole("region", { name: "Workflow runs" });
  await toggle.click();
  await expect.poll(() => panel.getByRole("listitem").count()).toBe(1);
  // The name has a tooltip of its own, and opens the run like the rest of the card.
  await panel.getByText("project", { exact: true }).click();
  // Nothing releases the Checker in this test, so the abort alone can bring the run to "stopped".
  await button("Abort run").click();
  await panel.getByText("Abort requested").waitFor();
  await panel.getByText("stopped", { exact: true }).waitFor();
  await expectAccessible(page);

  // Four ways out or in are tried: the toggle closes the panel, Enter on it opens it again, Escape
  // closes it and returns the focus to the toggle, and hiding the sidebar closes it as well.
  await toggle.click();
  await panel.waitFor({ state: "detached" });
  await toggle.press("Enter");
  await panel.getByText("1 recorded").waitFor();
  await press("Escape");
  await expectFocus(toggle);
  await toggle.click();
  await panel.waitFor();
  await button("Hide sidebar").first().click();
  await panel.waitFor({ state: "detached" });

  await box.fill("/workflows ");
  await press("Enter");
  await button("of-another-session").waitFor();
  await button("New session in this project").click();
  await button("Run the test suite").waitFor();
  expect(chat.pageErrors).toEqual([]);
});
