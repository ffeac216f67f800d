/*
 * Checks which skills and MCP servers the host finds on disk and from a running engine, and which
 * skill files it agrees to read. The tests lay out files under a temporary home and workspace,
 * then ask through the bridge. Skills are asked for before and after `bridge.oru.start()`, because
 * the engine's own catalogue adds entries only once it runs. Several inputs would block or mislead
 * a plain file read: pipes, devices, symbolic links and broken JSON.
 */
import { execFileSync } from "node:child_process";
import { mkdirSync, rmSync, symlinkSync } from "node:fs";
import { join } from "node:path";
import { parseSkillFrontmatter } from "@shared/packages/skill-file";
import { startEngineHost } from "@test/engine/engine-host";
import { tempDir } from "@test/support/sandbox";
import { expect, it } from "vitest";
import { skillText, writeFile } from "../stand-ins/engine/packages/store.js";

// The values are read line by line, not as full YAML: quotes stay, and a folded block yields just
// its `>`. A value may follow on a later line, and the first of two equal keys wins. The result is
// null unless the text opens with exactly three dashes and both fields stand before the closing
// line.
it.each([
  ['\uFEFF---\r\nname: "a"\r\ndescription: >\r\n  folded\r\n--- end', { name: '"a"', description: ">" }],
  ["---\nname:\n\n  a\ndescription: b\nname: c\n---", { name: "a", description: "b" }],
  ["----\nname: a\ndescription: b\n---", null],
  ["\n---\nname: a\ndescription: b\n---", null],
  ["---\nname: a\n---\ndescription: b\n---", null],
])("reads the frontmatter of %j", (content, skill) => expect(parseSkillFrontmatter(content)).toEqual(skill));

it.each([
  ["oru", ["loose project", "nested project", "own project", "shared global"]],
  ["quon", ["borrowed project", "own global", "shared global"]],
] as const)(
  "lists the skills that %s loads, and those of its catalogue once it runs",
  async (kind, onDisk) => {
    // `shared` is also on disk and must not appear twice, and `review` is a prompt, not a skill.
    // That leaves `plugged` as the one addition after the start.
    const commands = [
      { name: "skill:shared", source: "skill" },
      { name: "skill:plugged", source: "skill", description: "From a plugin" },
      { name: "review", source: "prompt" },
    ];
    const { bridge, workspace } = await startEngineHost({ kind, script: { commands } });
    const home = process.env.HOME!;
    const put = (root: string, path: string, name: string) =>
      writeFile(join(root, path), skillText(name, "Helps"));
    put(workspace.path, ".oru/skills/own/SKILL.md", "own");
    // Lies directly in the skills folder, not in a folder of its own, and is listed for neither
    // engine.
    put(workspace.path, ".oru/skills/SKILL.md", "at-the-root");
    put(workspace.path, ".agents/skills/loose.md", "loose");
    put(workspace.path, ".agents/skills/group/nested/SKILL.md", "nested");
    put(workspace.path, ".claude/skills/borrowed/SKILL.md", "borrowed");
    // Has the same name as the project's `.oru` skill. Oru shows the project's one and hides this;
    // Quon does not list the `.oru` folder, so this one appears.
    put(home, ".agents/skills/own/SKILL.md", "own");
    put(home, ".agents/skills/shared/SKILL.md", "shared");
    put(home, "elsewhere/SKILL.md", "linked");
    // A skill folder reached through a symbolic link is left out of both lists.
    symlinkSync(join(home, "elsewhere"), join(home, ".agents/skills/linked"));
    mkdirSync(join(home, ".agents/skills/endless"));
    // Reading /dev/zero yields bytes without end, so a lister that simply read each SKILL.md would
    // not return.
    symlinkSync("/dev/zero", join(home, ".agents/skills/endless/SKILL.md"));

    const skills = await bridge.skills.list();
    expect(skills.map(({ name, source }) => `${name} ${source}`).sort()).toEqual(onDisk);
    await bridge.oru.start();
    expect(await bridge.skills.list()).toEqual([
      ...skills,
      {
        name: "plugged",
        description: "From a plugin",
        path: "rpc:plugged",
        source: "package",
        enabled: true,
      },
    ]);
  },
);

it("reads the file of a listed skill wherever it lies, and no other file", async () => {
  // Lies outside the home and workspace folders, so the engine's catalogue is the one thing that
  // can make it readable.
  const packaged = join(tempDir(), "SKILL.md");
  const commands = [{ name: "skill:packaged", source: "skill", path: packaged }];
  const { bridge } = await startEngineHost({ script: { commands } });
  const inHome = (path: string) => join(process.env.HOME!, path);
  const global = inHome(".agents/skills/notes/SKILL.md");
  const text = skillText("notes", "Helps");
  writeFile(packaged, "From a package");
  for (const path of [global, inHome("unlisted/SKILL.md")]) writeFile(path, text);
  writeFile(inHome(".agents/skills/notes/key"), "secret");

  expect(await bridge.skills.read(global)).toBe(text);
  // The engine has not started, so its catalogue is unknown and the existing file is answered with
  // null. The same call succeeds after the start.
  expect(await bridge.skills.read(packaged)).toBeNull();
  await bridge.oru.start();
  expect(await bridge.skills.read(packaged)).toBe("From a package");
  // All three files exist: one in no skill folder, one beside a listed skill, and the latter again
  // through a path that begins with the listed one.
  for (const path of [inHome("unlisted/SKILL.md"), inHome(".agents/skills/notes/key"), `${global}/../key`])
    expect(await bridge.skills.read(path)).toBeNull();

  await bridge.skills.list();
  rmSync(global);
  // The path was listed a moment ago but now leads to the file `key` beside it. Having been listed
  // is not enough; the read has to look at what lies there now.
  symlinkSync("key", global);
  expect(await bridge.skills.read(global)).toBeNull();
});

it("answers although the project's settings are a pipe", async () => {
  const { bridge, workspace } = await startEngineHost();
  mkdirSync(join(workspace.path, ".oru"), { recursive: true });
  // Opening a pipe for reading waits until somebody writes to it, and nobody does here. Both calls
  // must therefore notice that this is no regular file before they open it for a plain read.
  execFileSync("mkfifo", [join(workspace.path, ".oru", "settings.json")]);
  expect(await bridge.packages.listInstalled()).toEqual([]);
  expect(await bridge.mcpServers.list()).toEqual([]);
});

// Each server name appears once. The project's `db` wins for both engines, while `both` comes from
// the file of the engine in use. The result is compared unsorted, so the order counts as well.
it.each([
  ["oru", ["db project project-db", "both global from-oru", "docs global docs", "editor global "]],
  ["quon", ["both global from-quon", "docs global docs", "db project project-db", "editor global "]],
] as const)("merges MCP servers in the order of %s", async (kind, expected) => {
  const { bridge, workspace } = await startEngineHost({ kind });
  const home = process.env.HOME!;
  writeFile(join(home, ".oru/agent/settings.json"), {
    mcpServers: null,
    mcp: { servers: { db: { command: "db" }, both: { command: "from-oru" }, broken: "text" } },
  });
  writeFile(join(home, ".quon/agent/mcp.json"), {
    mcpServers: {
      both: { command: "from-quon" },
      docs: { command: "docs", args: ["-p", 80], env: { TOKEN: "hunter2" } },
    },
  });
  writeFile(join(home, ".quon/agent/.mcp.json"), "{ broken");
  writeFile(join(workspace.path, ".quon/mcp.json"), { mcpServers: { db: { command: "project-db" } } });
  writeFile(join(home, ".cursor/mcp.json"), { mcpServers: { db: {}, editor: { args: "x", env: null } } });

  const servers = await bridge.mcpServers.list();
  expect(servers.map(({ name, source, command }) => `${name} ${source} ${command}`)).toEqual(expected);
  // The number 80 becomes text, as arguments are strings. For the environment the variable's name
  // is kept and its value replaced by null.
  expect(servers.find(({ name }) => name === "docs")).toMatchObject({
    args: ["-p", "80"],
    env: { TOKEN: null },
  });
  // Searches the whole reply, so the value may not turn up in some other field either.
  expect(JSON.stringify(servers)).not.toContain("hunter2");
  // `editor` has text for its arguments, null for its environment and no command; each falls back
  // to an empty value and the server is still listed.
  expect(servers.at(-1)).toMatchObject({ args: [], env: {}, status: "configured" });
});
