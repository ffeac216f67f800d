import { existsSync, utimesSync } from "node:fs";
import { join } from "node:path";
import { sweepTemporaryFiles } from "@main/storage/sweep-temporary-files";
import { writeFiles } from "@test/support/git";
import { tempDir } from "@test/support/sandbox";
import { expect, it } from "vitest";

it("removes only our own temporary files of an earlier run", async () => {
  const folder = tempDir();
  const abandoned = ["settings.json.0123456789ab.tmp", "repo-maps/a.json.0123456789ab.tmp"];
  const others = ["settings.json", "notes.tmp", "worktrees/app/a.0123456789ab.tmp"];
  const beingWritten = "workspaces.json.0123456789ab.tmp";
  const all = [...abandoned, ...others, beingWritten];
  writeFiles(folder, Object.fromEntries(all.map((name) => [name, "{"])));
  for (const name of [...abandoned, ...others]) utimesSync(join(folder, name), 0, 0);

  await sweepTemporaryFiles(folder);
  expect(all.filter((name) => !existsSync(join(folder, name)))).toEqual(abandoned);
});
