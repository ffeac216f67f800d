/*
 * Runs an engine host with a scripted agent and checks that its repository tool reads the map file
 * anew on each call. The first prompt comes before the file exists and the second after it was
 * written, with no restart between.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { resourcePath } from "@main/util/installation";
import { REPO_MAP_ENV, serializeRepoMap } from "@shared/linked-tasks/repo-set-map";
import { startEngineHost } from "@test/engine/engine-host";
import { tempDir } from "@test/support/sandbox";
import { expect, it } from "vitest";

it("tells the agent the task's repositories as they are at that moment", async () => {
  const script = { turns: [{ steps: [{ tool: { name: "list_task_repositories" } }] }] };
  const { bridge, heard, turnsEnded } = await startEngineHost({ script });
  const mapPath = join(tempDir(), "map.json");
  // The map's path goes in through the environment although no file is there yet, so the first
  // call has to fail with a readable answer.
  await bridge.oru.start({
    args: ["-e", resourcePath("oru-desktop-repo-set.js")],
    env: { [REPO_MAP_ENV]: mapPath },
  });
  await bridge.commands.prompt("where?");
  await turnsEnded(1);

  const repos = [{ name: "api", role: "main" as const, workPath: "/api", branch: "oru/x", trusted: true }];
  writeFileSync(mapPath, serializeRepoMap({ setName: "Shop", mode: "isolated", repos }));
  await bridge.commands.prompt("and now?");
  await turnsEnded(2);
  expect(heard("tool_execution_end").map(({ result }) => JSON.stringify(result))).toEqual([
    expect.stringContaining("could not be read"),
    expect.stringContaining("- api: /api (main, branch oru/x)"),
  ]);
});
