// Oru's packages: the `packages` of a global and a project settings file, each with an npm folder beside it.
import { homedir } from "node:os";
import { join } from "node:path";
import { erase, fetchRelease, readJson, skillCommands, splitSpec, unpack, writeFile } from "./store.js";

/**
 * An entry is a plain text or an object with a `source`.
 */
const sourceOf = (entry) => String(entry?.source ?? entry);
const isNpm = (source) => source.startsWith("npm:");
const identity = (source) => (isNpm(source) ? splitSpec(source).name : source);

/** `folder` is ~/.oru/agent or a project's .oru. */
export function oruScope(folder) {
  const settingsPath = join(folder, "settings.json");
  const root = join(folder, "npm");
  const entries = () => readJson(settingsPath).packages ?? [];
  const others = (source) => entries().filter((entry) => identity(sourceOf(entry)) !== identity(source));
  // Reads the file again so that settings other than `packages` survive.
  const save = (packages) => writeFile(settingsPath, { ...readJson(settingsPath), packages });
  return {
    root,
    sources: () => entries().map(sourceOf),
    add(source, manifest) {
      if (manifest) unpack(root, manifest);
      // Dropping entries of the same identity first makes a second install replace the old version
      // instead of listing both.
      save([...others(source), source]);
    },
    remove(source) {
      if (isNpm(source)) erase(root, identity(source));
      save(others(source));
    },
  };
}

const globalScope = () => oruScope(join(homedir(), ".oru", "agent"));

function installed() {
  return [globalScope(), oruScope(join(process.cwd(), ".oru"))].flatMap((scope) =>
    scope.sources().map((source) => ({ scope, source })),
  );
}

function matching(spec) {
  const found = installed().filter(({ source }) => identity(source) === identity(spec));
  if (found.length === 0) throw new Error(`No matching package found for ${spec}`);
  return found;
}

function releaseOf(source) {
  const { name, wanted } = splitSpec(source);
  return fetchRelease(name, wanted);
}

const ACTIONS = {
  async install(spec) {
    if (!/^(npm|git|https):/.test(spec)) throw new Error(`Path does not exist: ${spec}`);
    // The release is fetched before `add` is entered, so a failed fetch leaves folder and settings
    // as they were. For a source outside npm the manifest is false and only the settings change.
    globalScope().add(spec, isNpm(spec) && (await releaseOf(spec)));
    return `Installed ${spec}`;
  },
  remove(spec) {
    for (const { scope, source } of matching(spec)) scope.remove(source);
    return `Removed ${spec}`;
  },
  async update(spec) {
    // Each source is fetched by its own version or tag, so a pinned package gets the same version
    // again. The settings stay unchanged.
    for (const { scope, source } of spec === "--extensions" ? installed() : matching(spec))
      if (isNpm(source)) unpack(scope.root, await releaseOf(source));
    return "Updated packages";
  },
};

/**
 * Errors for bad arguments are thrown at once, not as a rejected promise, and `remove` returns a
 * plain text. A caller has to make the call itself inside its `try`.
 */
export function runOruAction([action, spec, ...rest]) {
  if (!Object.hasOwn(ACTIONS, action) || !spec || rest.length > 0)
    throw new Error(`Unknown command: ${action}`);
  return ACTIONS[action](spec);
}

export const oruSkillCommands = () =>
  installed().flatMap(({ scope, source }) =>
    isNpm(source) ? skillCommands(scope.root, identity(source)) : [],
  );
