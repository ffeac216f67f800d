/*
 * Has the page write, diff and commit a file, then starts a consultant that is set to hang and to
 * ignore termination, and checks that quitting ends it.
 */
import { sendSignal } from "@main/util/reaper";
import { launchApp } from "@test/support/app";
import { installConsultants } from "@test/support/consultants";
import { createRepo, git } from "@test/support/git";
import { expect, test } from "vitest";

test("the page edits and commits a file, and no consultant outlives the application", async () => {
  const { runs } = installConsultants({ claude: [{ hang: true, ignoreTerm: true }] });
  const repo = createRepo();
  const app = await launchApp({ workspace: repo });

  const diff = await app.page.evaluate(async () => {
    const { files, git, council } = window.oruDesktop;
    await files.write("README.md", "Changed\n");
    const diff = await files.getDiff();
    await git.commit({ message: "From the page" });
    // Not awaited, since a hanging consultant would keep this call from returning.
    void council.runConsultants({ request: "Plan", members: ["claude"], consensusMode: "arbiter" });
    return diff;
  });
  expect(diff).toContain("+Changed");
  expect(git(repo, "log", "-1", "--format=%s")).toBe("From the page");

  await expect.poll(() => runs("claude")).toHaveLength(1);
  await app.quit();
  // Signal 0 is not delivered; it just asks whether the process still exists.
  await expect.poll(() => sendSignal(runs("claude")[0]!.pid, 0)).toBe(false);
});
