/*
 * Works through the list of past conversations and the tree of forks, with a scripted engine
 * behind the window. Both tests start from openHistory, which plants four sessions in two projects
 * and opens the window on one of them. The first test handles sessions as rows of a list, down to
 * the file on disk; the second branches a conversation and follows its place in the tree. The
 * steps share one window and build on each other, so moving one changes the rows or counts that
 * later ones expect.
 */
import { existsSync } from "node:fs";
import { basename } from "node:path";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { installEngine } from "@test/support/engine";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { openProject, runCommand } from "./open-project";

const HOUR_MS = 3_600_000;

/**
 * The ages of 1, 5, 50 and 300 hours fix the order of the list. Waiting for "About Lisbon deposit"
 * makes sure that the newest session of the opened project is on screen before a test acts.
 */
async function openHistory() {
  const [home, travel, tools] = [tempDir("home"), tempDir("travel"), tempDir("tools")];
  const engine = installEngine(
    {
      turns: [
        {
          match: "^Look",
          steps: [{ tool: { name: "read", args: { path: "a.ts" }, result: "No", isError: true } }],
        },
      ],
    },
    { home },
  );
  // The name is repeated in the first message, so "About Date picker" in the thread proves which
  // session is open. The value returned is used as the path of the session's file.
  const past = (hoursAgo: number, cwd: string, name: string, kind?: "quon") =>
    engine.pastSession({
      cwd,
      name,
      kind,
      time: Date.now() - hoursAgo * HOUR_MS,
      messages: [`About ${name}`, "Noted.", "And the invoices?", "The same."],
    });
  past(1, travel, "Lisbon deposit");
  const ferry = past(5, travel, "Ferry times");
  past(50, tools, "Date picker");
  past(300, tools, "Print layout", "quon");
  const app = await openProject(engine, { home, workspace: travel });
  await app.thread.getByText("About Lisbon deposit").waitFor();
  return { ...app, engine, tools, ferry, view: app.page.getByRole("main") };
}

test("old conversations are found, tagged, archived, deleted and opened", async () => {
  const { page, view, button, thread, tools, ferry, pageErrors } = await openHistory();
  const rows = view.getByRole("listitem");
  const row = (name: string) => rows.filter({ hasText: name });
  // Compares the whole list of titles in order, so it also fails on a row too many. It polls
  // because the list changes some time after a click.
  const expectRows = (...names: string[]) =>
    expect.poll(() => rows.locator("strong").allTextContents()).toEqual(names);
  // The action is matched exactly, since "Archive" would otherwise match "Unarchive" as well.
  async function choose(name: string, action: string) {
    await row(name).getByRole("button", { name: "Session actions" }).click();
    // A row may lie below the menu.
    await page.getByRole("menuitem", { name: action, exact: true }).dblclick();
  }

  await runCommand(page, "resume");
  await view.getByText("4 sessions · 2 projects").waitFor();
  await expectRows("Lisbon deposit", "Ferry times", "Date picker", "Print layout");
  expect(await row("Lisbon deposit").innerText()).toMatch(/active\s+Oru\s+1h ago/);
  expect(await row("Print layout").innerText()).toContain("Quon");

  // A folded project opens for a search.
  const search = view.getByRole("textbox", { name: "Search sessions or projects..." });
  await view.getByRole("button", { name: basename(tools), expanded: true }).click();
  await expectRows("Lisbon deposit", "Ferry times");
  await search.fill("PICKER");
  await expectRows("Date picker");
  await search.fill("no such thing");
  await view.getByText("No sessions match your search").waitFor();
  // Emptying the search folds the project again: the next line finds its button only while that is
  // not expanded.
  await search.fill("");
  await view.getByRole("button", { name: basename(tools), expanded: false }).click();
  // The button names the state it leaves: "All Sessions" narrows the list to the open project, and
  // "Current Only" widens it again.
  await button("All Sessions").click();
  await expectRows("Lisbon deposit", "Ferry times");
  await button("Current Only").click();

  await row("Ferry times").getByRole("button", { name: "Add tag" }).press("Enter");
  await page.keyboard.type("#Azo");
  // The unfinished tag must survive this Escape and the Enter after it. "#Azo" completed with
  // "res" is then stored as "azores", without the sign and in lower case.
  await page.keyboard.press("Escape");
  await page.keyboard.press("Enter");
  await page.keyboard.press("End");
  await page.keyboard.type("res\n");
  await button("Remove tag azores").waitFor();
  expect(
    await row("Ferry times")
      .getByRole("button", { name: /^Remove auto-tag/ })
      .count(),
  ).toBe(0);

  await choose("Print layout", "Archive");
  await expectRows("Lisbon deposit", "Ferry times", "Date picker");
  await button("Archived (1)").click();
  await row("Print layout").getByText("archived").waitFor();
  await choose("Date picker", "Delete...");
  // The focus starts on Cancel, so a stray Enter would not delete the session.
  await expect.poll(() => page.evaluate(() => document.activeElement?.textContent)).toBe("Cancel");
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await page.keyboard.press("Escape");
  // This has to come before archived sessions are hidden again, because the row would be gone with
  // them.
  await choose("Print layout", "Unarchive");
  await button("Hiding none").click();
  await button("Archived (0)").waitFor();

  // A different menu from the one choose opens: its entry ends in a single ellipsis character, the
  // other's in three dots.
  await row("Ferry times").click({ button: "right" });
  // The right button opens nothing above the entry.
  for (const button of ["right", "left"] as const)
    await page.getByRole("menuitem", { name: "Delete…" }).click({ button });
  await page.getByRole("alertdialog").getByRole("button", { name: "Delete" }).click();
  await page.getByRole("alertdialog").waitFor({ state: "hidden" });
  // Confirming in the dialog leaves the file in place; it goes with the row's own Delete button.
  expect(existsSync(ferry)).toBe(true);
  await row("Ferry times").getByRole("button", { name: "Delete", exact: true }).click();
  await expectRows("Lisbon deposit", "Date picker", "Print layout");
  expect(existsSync(ferry)).toBe(false);

  await row("Date picker").getByRole("button", { name: "Date picker" }).press("Enter");
  await thread.getByText("About Date picker").waitFor();
  // The session belongs to the other project, so opening it must also switch the active workspace.
  expect((await page.evaluate(() => window.oruDesktop.workspace.getActive()))?.path).toBe(tools);
  expect(pageErrors).toEqual([]);
});

test("a conversation is forked and cloned, and its tree leads back to where it came from", async () => {
  const { page, view, button, thread, engine, tools, pageErrors } = await openHistory();
  const box = page.locator("[data-composer] textarea");
  // Matches the scripted "^Look" turn, whose read of a.ts fails; the timeline is checked for that
  // failure below.
  await box.fill("Look at it");
  await box.press("Enter");
  await thread.getByText("Done.").waitFor();

  await runCommand(page, "fork");
  const timeline = view.getByRole("region", { name: "Agent Timeline" });
  await timeline.getByText("Agent finished").waitFor();
  expect(await timeline.getByRole("listitem").filter({ hasText: '{"path":"a.ts"}' }).innerText()).toMatch(
    /Tool: read\s+failed.+ · [\d.]+m?s/s,
  );

  const tree = view.getByRole("navigation", { name: "Session tree" });
  // The indent stands for depth in the tree: 22px after the fork and 36px after the clone of that
  // fork, one step of 14px further in.
  const indentOfCurrent = () =>
    tree.locator("[aria-current]").evaluate((row) => getComputedStyle(row).paddingLeft);
  // Two questions planted by openHistory and "Look at it" make three places to fork from.
  await expect.poll(() => button("Fork").count()).toBe(3);
  // Forking at the second question keeps what came before it, so a single question, and a single
  // Fork button, remains.
  await button("Fork").nth(1).press("Enter");
  await expect.poll(indentOfCurrent).toBe("22px");
  await expect.poll(() => button("Fork").count()).toBe(1);
  await button("Clone branch").click();
  await expect.poll(indentOfCurrent).toBe("36px");
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await button("Clear").click();
  await timeline.getByText("No activity yet").waitFor();

  await tree.getByRole("button", { name: "Lisbon deposit", exact: true }).click();
  // The first conversation still has the message that the fork left out.
  await thread.getByText("Look at it").waitFor();
  await runCommand(page, "fork");
  await tree.getByRole("button", { name: "Date picker" }).click();
  await thread.getByText("About Date picker").waitFor();
  expect(engine.processes().at(-1)?.cwd).toBe(tools);

  engine.script({ replies: { clone: { hold: "never" } } });
  await runCommand(page, "fork");
  await button("Clone branch").click();
  // The clone made earlier counts as the first; this one gets no answer.
  await expect.poll(() => engine.received("clone")).toHaveLength(2);
  // The earlier clone ran in the travel project, and its process matches as well, so the search
  // goes from the end.
  const cloning = engine
    .processes()
    .findLast(({ received }) => received.some(({ type }) => type === "clone"));
  // With the engine killed in mid-request, the window must report a failure instead of waiting on.
  process.kill(cloning!.pid, "SIGKILL");
  await view.getByRole("alert").waitFor();
  expect(pageErrors).toEqual([]);
});
