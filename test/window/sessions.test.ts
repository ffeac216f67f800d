/*
 * Drives the application through window.oruDesktop instead of its controls, on data laid out by
 * prepareDemo. A tag and a running shell are left behind before the restart; afterwards the
 * process table, a stored file and the new window show what became of them.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { launchApp } from "@test/support/app";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { prepareDemo } from "../demo/prepare-demo.mjs";

test("history, tags, statistics and a terminal work in the built application, and survive a quit", async () => {
  const { home, dataDir, project, env } = prepareDemo({ root: tempDir() });
  const app = await launchApp({ home, dataDir, env: { ...env, SHELL: "/bin/sh" } });

  const rows = await app.page.evaluate(() => window.oruDesktop.session.list());
  expect(rows.map(({ projectPath }) => projectPath)).toEqual(Array(4).fill(project));
  const { sessionId } = rows[0]!;
  await app.page.evaluate((id) => window.oruDesktop.tags.add(id, "#Money"), sessionId);

  const shellPid = await app.page.evaluate(async () => {
    const { terminal, workspace } = window.oruDesktop;
    const { id } = (await workspace.getActive())!;
    let output = "";
    // Listening starts before the terminal does, so no output is missed, and the pieces are joined
    // because a file name may arrive split. The echoed command does not contain "lisbon.json", so
    // it takes the listing itself to resolve this.
    const listed = new Promise<void>((resolve) =>
      terminal.onData(({ data }) => {
        output += data;
        if (output.includes("lisbon.json")) resolve();
      }),
    );
    const { pid } = await terminal.start(id);
    await Promise.all([terminal.input(id, "ls trips\n"), listed]);
    return pid;
  });

  const { page } = await app.restart();
  // Signal 0 ends nothing and throws when the process is gone, so the shell must have ended with
  // the application.
  expect(() => process.kill(shellPid, 0)).toThrow();
  // Given as an array, the id is one key even if it contains dots.
  expect(JSON.parse(readFileSync(join(dataDir, "activity-stats.json"), "utf8")).sessions).toHaveProperty([
    sessionId,
  ]);
  // The tag went in as "#Money": the sign is dropped and the case lowered.
  expect(await page.evaluate(() => window.oruDesktop.tags.getAll())).toEqual({ [sessionId]: ["money"] });
  const { ranges } = await page.evaluate(() => window.oruDesktop.activity.getStats());
  expect(ranges[30]).toMatchObject({ sessions: 3, messages: 8 });
});
