/*
 * Opens a folder that holds its own git, with a PATH that leads there first, and checks that
 * neither the status read nor the terminal start runs it.
 */
import { join } from "node:path";
import { launchApp } from "@test/support/app";
import { createRepo } from "@test/support/git";
import { standInProgram } from "@test/support/programs";
import { expect, test } from "vitest";
import { openTerminal } from "./open-terminal";

test("a folder that is opened brings no program of its own, whatever the PATH says", async () => {
  const clone = createRepo("clone", { "node_modules/.bin/README": "", "notes.md": "one\n" });
  const planted = [join(clone, "node_modules/.bin"), clone].map((folder) => standInProgram(folder, "git"));
  // Both the relative entry and the empty one between the two colons are resolved against the
  // current folder, which is the clone for a program started there.
  const path = `./node_modules/.bin::${process.env.PATH}`;
  const { page } = await launchApp({ workspace: clone, env: { PATH: path, SHELL: "/bin/bash" } });
  const status = () => page.evaluate(() => oruDesktop.git.status());
  await expect.poll(status).toMatchObject({ branch: "main" });

  const { ask } = await openTerminal(page);
  expect(await ask(`$(echo $PATH | cut -d: -f1)`)).toBe("./node_modules/.bin");
  expect(planted.flatMap((program) => program.calls())).toEqual([]);
});
