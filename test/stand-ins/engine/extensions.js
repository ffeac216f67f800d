/*
 * Loads extension modules one after another and gives each the same `api`, which records commands,
 * tools and hooks in the shared `extensions` object. Dialog calls under `ui` go through `ask` and
 * return its promise, so an extension can wait for an answer while it loads. `extensionCommands`
 * describes whatever is registered at the moment it is called.
 */
import { basename } from "node:path";
import { pathToFileURL } from "node:url";
import { ask } from "./dialogs.js";
import { send } from "./wire.js";

const PERMISSION_MARKER = "__oru_desktop_permissions_v1";

/** What the loaded extensions added. Commands and tools map their name to the function that runs them, if any. */
export const extensions = { commands: new Map(), tools: new Map(), toolCallHooks: [], promptHooks: [] };

const api = {
  registerCommand: (name, run) => extensions.commands.set(name, run),
  registerTool: (name, run) => extensions.tools.set(name, run),
  onToolCall: (hook) => extensions.toolCallHooks.push(hook),
  onPrompt: (hook) => extensions.promptHooks.push(hook),
  ui: {
    confirm: (title, message) => ask({ method: "confirm", title, message }),
    select: (title, options) => ask({ method: "select", title, options }),
    input: (title, placeholder) => ask({ method: "input", title, placeholder }),
    notify: (message) => ask({ method: "notify", message, notifyType: "info" }),
  },
};

function addByName(name) {
  if (name.startsWith("oru-desktop-permissions")) api.registerCommand(PERMISSION_MARKER);
}

export async function loadExtensions(files, { noMarker }) {
  for (const file of files) {
    try {
      const loaded = await import(pathToFileURL(file).href);
      if (typeof loaded.default === "function") await loaded.default(api);
      addByName(basename(file));
    } catch (error) {
      // A module that fails to import or to set itself up is reported and the loop goes on; what
      // it registered before failing stays.
      send({ type: "extension_error", extensionPath: file, error: error.message });
    }
  }
  // This runs after the loop, so the marker goes whether a file's name or an extension itself
  // added it.
  if (noMarker) extensions.commands.delete(PERMISSION_MARKER);
}

export function extensionCommands() {
  return [...extensions.commands.keys()].map((name) => ({
    name,
    source: "extension",
    ...(name === PERMISSION_MARKER && { sourceInfo: { source: "inline" } }),
  }));
}
