import { basename } from "node:path";
import { pathToFileURL } from "node:url";
import { ask } from "./dialogs.js";
import { send } from "./wire.js";

const PERMISSION_MARKER = "__oru_desktop_permissions_v1";
const POLICY_MARKER = "__sefa_policy_v3";

const BRIDGE_TOOLS = {
  READ: "skill documents destination library schema search record query file content pages view",
  DRAFT: "propose_changes proposal_status comms_draft comms_drafts trip_plan model_state propose_model",
};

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
  if (!name.startsWith("sefa-policy")) return;
  api.registerCommand(POLICY_MARKER);
  for (const [bridge, tools] of Object.entries(BRIDGE_TOOLS)) {
    if (!process.env[`ORU_DESKTOP_${bridge}_URL`] || !process.env[`ORU_DESKTOP_${bridge}_CAPABILITY`])
      continue;
    const missing = tools.split(" ").filter((tool) => !extensions.tools.has(`workspace_${tool}`));
    for (const tool of missing) api.registerTool(`workspace_${tool}`);
  }
}

export async function loadExtensions(files, { noMarker }) {
  for (const file of files) {
    try {
      const loaded = await import(pathToFileURL(file).href);
      if (typeof loaded.default === "function") await loaded.default(api);
      addByName(basename(file));
    } catch (error) {
      send({ type: "extension_error", extensionPath: file, error: error.message });
    }
  }
  if (noMarker) extensions.commands.delete(PERMISSION_MARKER);
}

export function extensionCommands() {
  return [...extensions.commands.keys()].map((name) => ({
    name,
    source: "extension",
    ...([PERMISSION_MARKER, POLICY_MARKER].includes(name) && { sourceInfo: { source: "inline" } }),
  }));
}
