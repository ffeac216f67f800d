/*
 * Checks how the engine's program is found: how the setting is read, which of several candidates
 * wins, and what the user is told when there is none. `machine` makes up a computer from a list of
 * files and command outputs and hands it to the resolver as its dependencies, so most cases depend
 * on nothing installed here. The login shell test uses the real dependencies.
 */
import { writeFileSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";
import { describeOruResolutionFailure } from "@main/engine/lookup/failure-texts";
import { findNodeBinary } from "@main/engine/lookup/node-binary";
import { normalizeOverride, resolveOruBinary } from "@main/engine/lookup/oru-binary-resolution";
import { RESOLUTION_DEPS, type ResolutionDeps } from "@main/engine/lookup/resolution-deps";
import { loginShellPath } from "@main/engine/lookup/search-path";
import type { EnginePreference } from "@shared/engine/engine-kind";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { setEnv } from "@test/support/stand-ins";
import { expect, it, onTestFinished } from "vitest";

const CLI = "node_modules/@vendrel/oru-coding-agent/dist/cli.js";
const nvm = (version: string) => `/home/.nvm/versions/node/${version}/bin/oru`;

/**
 * Passing `windowsEnv` is what makes the machine a Windows one, with backslashes in its paths.
 * `ran` records the commands in the order they were run.
 */
function machine(files: string[], outputs: Record<string, string> = {}, windowsEnv?: NodeJS.ProcessEnv) {
  const separator = windowsEnv ? "\\" : "/";
  // Folders aren't listed separately: one exists when some file lies below it.
  const below = (path: string) => files.filter((file) => file.startsWith(path + separator));
  const ran: string[] = [];
  const deps: ResolutionDeps = {
    isWindows: windowsEnv !== undefined,
    bundledQuonPath: "/app/quon",
    env: windowsEnv ?? { HOME: "/home", PATH: "bin:/bin" },
    exists: async (path) => files.includes(path) || below(path).length > 0,
    isDirectory: async (path) => below(path).length > 0,
    listDir: async (path) => below(path).map((file) => file.slice(path.length + 1).split(separator)[0]!),
    // Outputs are looked up by the command alone, whatever its arguments, and an unknown command
    // gives null.
    async capture(command) {
      ran.push(command);
      return outputs[command] ?? null;
    },
  };
  return { deps, ran };
}

// Quotes and blanks around a path go, and "~" becomes the given home. The default name, in any
// case and with an extension, means no override, as does an empty setting, but "Quon" is a choice
// of its own and stays.
it.each([
  [' "/opt/my oru" ', "/opt/my oru"],
  ["~/bin/oru", "/home/bin/oru"],
  ["ORU.CMD", null],
  ["' '", null],
  ["Quon", "Quon"],
])("reads the setting %s as %s", (raw, override) => expect(normalizeOverride(raw, "/home")).toBe(override));

// A folder as override is searched for the script inside it. The bundled engine comes before PATH
// in "auto", but not when oru is asked for or an override is stale. A relative PATH entry such as
// "bin" is skipped, and versions compare as numbers, so v20.11.1 beats v20.2.0.
it.each<[string[], string | null, EnginePreference, string]>([
  [[`/opt/lib/${CLI}`, "/app/quon"], "/opt", "auto", `override /opt/lib/${CLI}`],
  [["/bin/oru", "/app/quon"], null, "auto", "bundled /app/quon"],
  [["/bin/oru", "/app/quon"], null, "oru", "path /bin/oru"],
  [["/bin/oru", "/app/quon"], "/stale", "auto", "path /bin/oru"],
  [["/bin/oru", "/prefix/bin/oru"], null, "auto", "npm-prefix /prefix/bin/oru"],
  [["bin/oru"], null, "auto", "fallback oru"],
  [["v18.19.0", "v20.11.1", "v20.2.0"].map(nvm), null, "auto", `version-manager ${nvm("v20.11.1")}`],
  [["/home/.local/bin/oru"], null, "auto", "common-location /home/.local/bin/oru"],
  [["/bin/quon"], null, "auto", "fallback oru"],
  [["/bin/quon", "/usr/bin/quon"], null, "auto", "quon /usr/bin/quon"],
  [["/bin/quon"], null, "quon", "quon /bin/quon"],
  [["/bin/quon", "/bin/oru"], "quon", "auto", "override /bin/quon"],
  [["/bin/quon"], "/stale", "quon", "fallback quon"],
])("among %j, with the path %s and the engine %s, finds: %s", async (files, override, engine, expected) => {
  // /bin/quon answers "a game" instead of a version, so "auto" takes it for another program of
  // that name and goes on to /usr/bin/quon. It is accepted where quon was chosen explicitly.
  const { deps } = machine(files, { npm: "/prefix\n", "/bin/quon": "a game", "/usr/bin/quon": "1.2" });
  const { source, script, rejectedOverride } = await resolveOruBinary(deps, override, engine);
  expect(`${source} ${script}`).toBe(expected);
  // The stale path is handed back, so the caller can tell the user which setting was ignored.
  expect(rejectedOverride).toBe(override === "/stale" ? override : null);
});

it("searches the login shell's PATH, and asks npm only when it must", async () => {
  // The profile may print text of its own, so the PATH is read from between the two markers. Its
  // new entries go behind the existing ones, and /bin isn't added twice.
  const { deps, ran } = machine(["/mine/quon"], {
    "/bin/bash": "Hi\n__ORU_PATH_START__/mine:/bin__ORU_PATH_END__Bye",
  });
  expect(await resolveOruBinary(deps, null, "quon")).toMatchObject({
    script: "/mine/quon",
    pathEnv: "bin:/bin:/mine",
  });
  // The shell was run and npm wasn't, as the search for quon had no need of it.
  expect(ran).toEqual(["/bin/bash"]);
});

it.skipIf(process.platform === "win32")(
  "lets no folder that it starts in add to the user's profile",
  async () => {
    const [clone, before] = [tempDir("clone"), process.cwd()];
    const planted = standInProgram(clone, "dircolors");
    // The profile puts the current folder first on PATH and then calls a program by its bare name,
    // so a shell started in `clone` would run the planted one.
    writeFileSync(join(homedir(), ".profile"), 'PATH=".:$PATH"\ndircolors\n');
    setEnv({ SHELL: "/bin/bash" });
    process.chdir(clone);
    // The working folder belongs to the whole process, so it must be restored even if the test
    // fails.
    onTestFinished(() => process.chdir(before));
    // The leading "." shows that the profile really was read. Without this, the next check could
    // pass because nothing ran.
    expect(await loginShellPath(RESOLUTION_DEPS)).toMatch(/^\.:/);
    expect(planted.calls()).toEqual([]);
  },
);

it("prefers the script beside a Windows shim, and skips PATH entries that depend on the folder", async () => {
  // "C:tools" has no backslash after the colon, so it depends on the current folder of drive C and
  // is skipped. The quotes around the other entry are removed.
  const env = { PATH: 'C:tools;"C:\\npm"' };
  const shims = ["C:tools\\oru.cmd", "C:\\npm\\oru.cmd"];
  const script = `C:\\npm\\${CLI.replaceAll("/", "\\")}`;
  const find = (files: string[]) => resolveOruBinary(machine(files, {}, env).deps, null);
  // A .cmd shim needs a shell to run it. With the script beside it, node can run that directly,
  // which avoids the quoting rules of cmd.exe.
  expect(await find(shims)).toMatchObject({ script: shims[1], needsShell: true, useNode: false });
  expect(await find([...shims, script])).toMatchObject({ script, needsShell: false, useNode: true });
  const node = "C:\\Program Files (x86)\\nodejs\\node.exe";
  // The node.exe in C:\npm is passed over, although that folder is on PATH.
  expect(await findNodeBinary(machine(["C:\\npm\\node.exe", node], {}, env).deps)).toBe(node);
});

it("tells how to install an engine when there is none", async () => {
  const text = describeOruResolutionFailure(await resolveOruBinary(machine([]).deps, null));
  expect(text).toMatch(/^Oru binary not found.*npm install -g @vendrel.*Agent Installation\.$/s);
});
