import { installEngine } from "@test/support/engine";
import { startHost } from "@test/support/host";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

test.each(["oru", "quon"] as const)(
  "a project whose folder changed keeps its %s conversations, unless another project has that folder now",
  async (kind) => {
    freshHome();
    const engine = installEngine();
    const { bridge } = await startHost();
    const { workspace, session } = bridge;
    await bridge.settings.save(engine.settings(kind));
    const [old, next, newest] = [tempDir("old"), tempDir("new"), tempDir("newest")];
    const { id } = await workspace.create("Project", old);
    const messages = ["Hi", "Hello"];
    const path = engine.pastSession({ cwd: old, kind, messages });
    const projects = async () =>
      (await session.list()).map(({ projectName, projectPath }) => [projectName, projectPath]);

    await workspace.changePath(id, next);
    await workspace.changePath(id, newest);
    engine.pastSession({ cwd: next, kind, messages, time: Date.now() - 60_000 });
    const moved = ["Project", newest];
    expect(await projects()).toEqual([moved, moved]);
    expect(await session.resumeTarget(newest)).toBe(path);
    await session.switch(path, newest);
    await expect.poll(() => engine.processes()).toMatchObject([{ cwd: newest, kind }]);

    const { id: other } = await workspace.create("Other", old);
    expect((await projects())[0]?.[1]).toBe(old);
    await workspace.remove(other);
    await workspace.remove(id);
    await workspace.create("Project", newest);
    expect(await projects()).toEqual([moved, moved]);
    await workspace.changePath(id, old);
    expect(new Set((await projects()).map(([, folder]) => folder))).toEqual(new Set([old]));
  },
);
