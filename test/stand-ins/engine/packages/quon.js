// Quon's plugin store: npm plugins as the dependencies of a manifest, and plugins of the marketplace "market".
import { homedir } from "node:os";
import { join } from "node:path";
import {
  erase,
  fetchRelease,
  packageFolder,
  readJson,
  readManifest,
  skillCommands,
  splitSpec,
  unpack,
  writeFile,
} from "./store.js";

const MARKETPLACE = "@market";

/** `plugins` holds what is chosen for each npm plugin, `marketplace` the version of each other one. */
export function quonStore(home = homedir()) {
  const root = join(home, ".quon", "plugins");
  const manifestPath = join(root, "package.json");
  const statePath = join(root, "state.json");
  // A missing file reads as an empty object, so a new store starts with empty tables. The tables
  // are read once and then changed in place by the actions; nothing reaches the disk before
  // `save`.
  const { dependencies = {} } = readJson(manifestPath);
  const { plugins = {}, marketplace = {} } = readJson(statePath);
  function save() {
    writeFile(manifestPath, { private: true, dependencies });
    writeFile(statePath, { plugins, marketplace });
  }
  function add(manifest, dependency, choices = {}) {
    unpack(root, manifest);
    dependencies[manifest.name] = dependency;
    // Installing again starts the choices afresh: a disabled plugin is enabled and its earlier
    // features are forgotten.
    plugins[manifest.name] = { enabled: true, ...choices };
    save();
  }
  return { root, dependencies, plugins, marketplace, add, save };
}

/**
 * For `tool@market` only `tool` is passed on, so the registry is asked for its latest release.
 */
const marketplaceVersion = async (id) => (await fetchRelease(splitSpec(id).name)).version;

async function install(store, fullSpec) {
  const [, spec, features] = /^(.*?)(?:\[(.*)\])?$/.exec(fullSpec);
  // This test comes before `splitSpec`, which would take `market` for a wanted version. A
  // marketplace plugin only has its version recorded; nothing is unpacked.
  if (spec.endsWith(MARKETPLACE)) store.marketplace[spec] = await marketplaceVersion(spec);
  else {
    const { name, wanted } = splitSpec(spec);
    const manifest = await fetchRelease(name, wanted);
    const range = wanted || `^${manifest.version}`;
    // Empty brackets give an empty list. Without brackets the value is undefined, which JSON
    // leaves out of the state file.
    const enabledFeatures = features?.split(",").filter(Boolean);
    store.add(manifest, spec.startsWith("npm:") ? `npm:${name}@${range}` : range, { enabledFeatures });
  }
  return `Installed ${spec}`;
}

function mustHold(table, name) {
  if (!(name in table)) throw new Error(`Plugin ${name} is not installed`);
}

const PLUGIN_ACTIONS = {
  list: ({ root, plugins, marketplace }) =>
    JSON.stringify({
      npm: Object.entries(plugins).map(([name, choices]) => ({
        name,
        version: readManifest(root, name).version,
        path: packageFolder(root, name),
        ...choices,
      })),
      marketplace: Object.entries(marketplace).map(([id, version]) => ({ id, version })),
    }),
  uninstall({ root, dependencies, plugins, marketplace }, name) {
    mustHold({ ...plugins, ...marketplace }, name);
    // The name may belong to either kind of plugin. Erasing a folder that isn't there and deleting
    // an absent key both do nothing, so no case has to be told apart.
    erase(root, name);
    for (const table of [dependencies, plugins, marketplace]) delete table[name];
    return `Uninstalled ${name}`;
  },
  disable({ plugins }, name) {
    mustHold(plugins, name);
    plugins[name].enabled = false;
    return `Disabled ${name}`;
  },
  // Without a name every marketplace plugin is upgraded; an npm plugin's name is refused.
  async upgrade({ marketplace }, only) {
    if (only) mustHold(marketplace, only);
    for (const id of only ? [only] : Object.keys(marketplace)) marketplace[id] = await marketplaceVersion(id);
    return "Upgraded marketplace plugins";
  },
};

export async function runQuonAction([command, first, second]) {
  const store = quonStore();
  const isPluginAction = command === "plugin" && Object.hasOwn(PLUGIN_ACTIONS, first);
  if (!isPluginAction && command !== "install") throw new Error(`Unknown command: ${command}`);
  const output = await (isPluginAction ? PLUGIN_ACTIONS[first](store, second) : install(store, first));
  // `uninstall`, `disable`, `upgrade` and a marketplace install change only the tables in memory,
  // so this call is what keeps their result. An action that throws doesn't get here.
  if (first !== "list") store.save();
  return output;
}

/** Quon doesn't tell where a plugin's skill lies. */
export function quonSkillCommands() {
  const { root, plugins } = quonStore();
  // A disabled plugin keeps its folder, so its skills have to be left out here.
  const enabled = Object.keys(plugins).filter((name) => plugins[name].enabled);
  return enabled.flatMap((name) => skillCommands(root, name)).map(({ path: _path, ...command }) => command);
}
