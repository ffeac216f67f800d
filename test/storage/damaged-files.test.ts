import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { createRepo } from "@test/support/git";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { runApp } from "../app/running-app";

type Bridge = Awaited<ReturnType<typeof runApp>>["bridge"];

const member = (name: string, role: "main" | "linked") => ({ name, role, sourcePath: createRepo(name) });

/** What first writes each file anew. */
const CHANGES: Record<string, (bridge: Bridge) => Promise<unknown>> = {
  "session-tags.json": ({ tags }) => tags.add("session-1", "ferry"),
  "archived-sessions.json": ({ session }) => session.archive("session-1"),
  "permission-rules.json": ({ permissionRules }) => permissionRules.set("global", []),
  "repo-sets.json": ({ repoSets }) =>
    repoSets.save({ name: "Harbour", members: [member("app", "main"), member("api", "linked")] }),
  "workspaces.json": ({ workspace }) => workspace.create("Azores", tempDir("azores")),
  "settings.json": ({ settings }) => settings.save({ fontSize: 18 }),
};

test("a damaged file is kept before it is written anew, and the user hears of it", async () => {
  const { dataDir } = freshHome();
  for (const name of Object.keys(CHANGES)) writeFileSync(join(dataDir, name), `{"${name}": `);
  const { bridge, shell } = await runApp();
  for (const [name, change] of Object.entries(CHANGES)) {
    shell.notifications.show.mockClear();
    await change(bridge);
    await change(bridge);
    const copies = readdirSync(dataDir).filter((entry) => entry.startsWith(`${name}.broken-`));
    expect(copies.map((copy) => readFileSync(join(dataDir, copy), "utf8"))).toEqual([`{"${name}": `]);
    const told = shell.notifications.show.mock.calls.map(([{ body }]) => body);
    expect(told).toEqual([expect.stringContaining(join(dataDir, copies[0]!))]);
    expect(() => JSON.parse(readFileSync(join(dataDir, name), "utf8"))).not.toThrow();
  }
});
