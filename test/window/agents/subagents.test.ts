/*
 * Follows two delegated subagents from the composer's summary to their transcripts, for both
 * engines. The script holds the turn at named points, and the test releases them in order once it
 * has checked the page in between.
 */
import type { EngineScript } from "@test/support/engine-script";
import { expect, test } from "vitest";
import { expectAccessible, expectFocus, openChat } from "../composer/open-chat";

/**
 * Sixty lines make the transcript longer than its panel, so seeing the last one proves that it
 * opened scrolled to the end.
 */
const notes = Array.from({ length: 60 }, (_, index) => `Note ${index}`);
/**
 * The scout waits at "looked" while the tester fails, which gives one running and one finished
 * subagent at the same time.
 */
const subagents = [
  {
    agent: "scout",
    task: "Look around",
    work: [{ name: "grep", args: { pattern: "x" } }, ...notes],
    hold: "looked",
  },
  { agent: "tester", task: "Run the tests", fails: true },
];
const script: EngineScript = { turns: [{ steps: [{ subagents }, { hold: "answered" }] }] };

test.each(["oru", "quon"] as const)(
  "%s's subagents show on the composer, and each has a transcript",
  async (kind) => {
    const { page, box, button, engine, press, pageErrors } = await openChat({ kind, script });
    await box.fill("Delegate");
    await press("Enter");
    await page.getByRole("button", { name: "1 subagent running", expanded: false }).click();
    await page.getByRole("img", { name: "Failed" }).waitFor();
    await expectAccessible(page);

    await button("1 subagent running").first().click();
    const panel = page.getByRole("region", { name: "Subagents" });
    await button("Finished 1").click();
    await button(/tester/).waitFor();
    await expectAccessible(page);
    await button(/scout/).press("Enter");
    await expectFocus(button("Back to list"));
    const isInSight = (note: HTMLElement) => note.getBoundingClientRect().bottom <= innerHeight;
    await expect.poll(() => panel.getByText("Note 59").evaluate(isInSight)).toBe(true);
    await expectAccessible(page);
    // The focus is on the back button, so Enter returns to the list, where the focus must land on
    // the row that was opened.
    await press("Enter");
    await expectFocus(button(/scout/));

    // With the scout done, the turn is still held at "answered", so the summary stays up. It goes
    // away once that is released too.
    engine.release("looked");
    const summary = page.getByText("2 subagents finished, 1 failed");
    await summary.waitFor();
    engine.release("answered");
    await summary.waitFor({ state: "detached" });
    await button("Finished 2").waitFor();
    expect(pageErrors).toEqual([]);
  },
);
