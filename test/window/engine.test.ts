/*
 * Runs the same scripted turn with two engine kinds: the engine asks to write a file, the page
 * answers the confirmation, and the test then looks at the disk and at the processes left after
 * quit. The engine is installed before the launch because the app takes its settings from it.
 */
import { existsSync } from "node:fs";
import { join } from "node:path";
import { isRunning } from "@test/engine/is-running";
import { launchApp } from "@test/support/app";
import { installEngine } from "@test/support/engine";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect, it } from "vitest";

it.each(["oru", "quon"] as const)(
  "carries an approved edit with %s, and ends it at quit though it resists",
  async (kind) => {
    const { home } = freshHome();
    const workspace = tempDir("project");
    const tool = { name: "write", args: { path: "a.md" }, write: { path: "a.md", content: "new" } };
    const engine = installEngine({
      start: { ignoreTerm: true, helper: true },
      turns: [{ steps: [{ tool }] }],
    });
    const app = await launchApp({ home, workspace, settings: engine.settings(kind) });

    const question = await app.page.evaluate(async () => {
      const { oru, commands, ui, onEvent } = window.oruDesktop;
      let title: string | undefined;
      // The listener is in place before start and prompt, so neither the question nor the end of
      // the turn can slip by unheard.
      const ended = new Promise<void>((resolve) =>
        onEvent((event) => {
          if (event.type === "agent_end") resolve();
          if (event.type !== "extension_ui_request" || event.method !== "confirm") return;
          title = event.title;
          void ui.respondConfirm(event.id, true);
        }),
      );
      await oru.start();
      await commands.prompt("Write it");
      await ended;
      return title;
    });
    expect(question).toBe("Allow write?");
    expect(existsSync(join(workspace, "a.md"))).toBe(true);

    await app.quit();
    // Children are listed as well, so a child that outlives its engine also fails the test.
    const pids = engine.processes().flatMap(({ pid, children }) => [pid, ...children]);
    await expect.poll(() => pids.filter(isRunning)).toEqual([]);
  },
);
