/*
 * Sets up a linked task over two repositories with the same file names, lets the agent change one
 * and changes the other by hand. The focus in the repository bar then decides what the viewer
 * lists and what its buttons act on. Rejecting, committing, pushing and opening a pull request are
 * done in api, and the last checks show that app was left as the agent made it.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { createRepo, fakeGitHub, git, writeFiles } from "@test/support/git";
import { expect, test } from "vitest";
import { openChanges } from "./open-changes";

test("in a linked task the viewer filters, rejects and ships in the focused repository alone", async () => {
  const github = fakeGitHub();
  const files = { "index.ts": "old\n", "rates.ts": "old\n" };
  const sources = { app: createRepo("app", files), api: createRepo("api", files) };
  github.publish(sources.app, "acme/app");
  github.publish(sources.api, "acme/api");
  const { page, engine, box, viewer, message, button, answer, lists, tells } = await openChanges(sources.app);
  // From here on app and api are the task's working folders, not the source folders, taken in the
  // order of the members. The empty defaults only satisfy the type checker.
  const [app = "", api = ""] = await page.evaluate(async ({ app, api }) => {
    const { repoSets, linkedTask, workspace } = window.oruDesktop;
    const set = await repoSets.save({
      name: "Shop",
      members: [
        { name: "app", sourcePath: app, role: "main" },
        { name: "api", sourcePath: api, role: "linked" },
      ],
    });
    const task = await linkedTask.create({ setId: set.id, mode: "isolated" });
    await workspace.setActive(task.id);
    return task.linkedTask!.repos.map(({ workPath }) => workPath);
  }, sources);
  // The script writes index.ts in app, while the one-shot answer matches words found in api's
  // index.ts, so the suggested message depends on which repository's diff is sent.
  const write = { path: "index.ts", content: "the agent's\n" };
  engine.script({
    turns: [{ steps: [{ tool: { name: "write", args: write, write } }, { say: "Done." }] }],
    oneShots: [{ match: "by hand", text: "fix: the index" }],
  });
  writeFiles(api, { "index.ts": "by hand\n", "rates.ts": "wrong\n" });
  await page.reload();
  // Tab accepts the suggested file; the returned text shows which path was put in.
  async function mentionIndex() {
    await box.fill("Change @ind");
    await page.getByRole("option", { name: "index.ts" }).waitFor();
    await box.press("Tab");
    return box.inputValue();
  }
  expect(await mentionIndex()).toBe("Change @index.ts ");
  await box.press("Enter");
  await page.getByRole("log").getByText("Done.").waitFor();

  const bar = page.getByRole("region", { name: "Repositories of this linked task" });
  await page.keyboard.press("Control+g");
  await button("Files touched in this session").click();
  await lists(["index.ts"]);
  await bar.getByRole("button", { name: /^api/ }).click();
  // The index.ts in api has changed as well, but by hand, so it does not count for the session.
  await viewer.getByText("No matching changes for this session").waitFor();
  // The agent works in the other repository, which has such a file, too.
  expect(await mentionIndex()).toBe(`Change @${api}/index.ts `);
  // Turns the session filter off again, so that the changes made by hand are listed.
  await button("Files touched in this session").click();

  await button("Discard changes in rates.ts").click();
  await answer("Reject");
  await lists(["index.ts"]);
  await button("Commit + Push").click();
  await answer("Suggest message");
  await expect.poll(() => message.inputValue()).toBe("fix: the index");
  await answer("Commit + Push");
  await answer("Push");
  await tells("status", "pushed the branch");
  await button("PR").click();
  // No field is picked, so the dialog must open with the focus in the title.
  await page.keyboard.type("fix: what was done by hand");
  await answer("Create PR");
  await bar.getByRole("button", { name: /Open pull request #1/ }).waitFor();

  // The array has to match in length too: a second pull request, for app, would fail here.
  expect(github.pullRequests()).toMatchObject([{ repo: "acme/api", title: "fix: what was done by hand" }]);
  expect(readFileSync(join(api, "rates.ts"), "utf8")).toBe("old\n");
  // The agent's change in app is still there, neither staged nor committed.
  expect(git(app, "status", "--short")).toBe(" M index.ts");
});
