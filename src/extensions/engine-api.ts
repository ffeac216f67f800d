import { isString } from "@shared/util/guards";
import { recordOf, stringOf } from "@shared/util/loose";

// The only file that knows how an engine loads an extension and what it calls its tools.

/** What an engine passes to an extension's default export. */
interface EngineApi {
  registerCommand(name: string, run: () => unknown): void;
  registerTool(name: string, run: () => unknown): void;
  onToolCall(
    hook: (call: { name: string; args: unknown }) => Promise<{ block: true; reason: string } | undefined>,
  ): void;
  ui: {
    confirm(title: string, message: string): Promise<unknown>;
  };
}

export interface ToolCall {
  name: string;
  /** "external" is a tool of an MCP server, whose effect is unknown. */
  effect: "edit" | "command" | "external" | "read";
  command?: string;
  /** The files it names. Engines differ in the argument they read, so a call may offer several. */
  paths: string[];
  /** All its arguments, as JSON. */
  input: string;
}

/** An engine, as our extensions see it. */
export interface Engine {
  addCommand(name: string, run: () => void): void;
  addTool(name: string, run: () => string): void;
  /** The guard answers with the reason for refusing a call, or null to let it run. */
  guardToolCalls(guard: (call: ToolCall) => Promise<string | null>): void;
  confirm(title: string, message: string): Promise<boolean>;
}

function effectOf(name: string): ToolCall["effect"] {
  if (name === "edit" || name === "write") return "edit";
  if (name === "bash") return "command";
  return name.startsWith("mcp__") ? "external" : "read";
}

export function toToolCall(name: string, args: unknown): ToolCall {
  const { command, path, file_path } = recordOf(args);
  return {
    name,
    effect: effectOf(name),
    command: stringOf(command),
    paths: [path, file_path].filter(isString),
    input: JSON.stringify(args ?? {}),
  };
}

/** The default export of an extension's entry file. */
export function defineExtension(setUp: (engine: Engine) => void): (api: EngineApi) => void {
  return (api) =>
    setUp({
      addCommand: (name, run) => api.registerCommand(name, run),
      addTool: (name, run) => api.registerTool(name, run),
      guardToolCalls: (guard) =>
        api.onToolCall(async ({ name, args }) => {
          const reason = await guard(toToolCall(name, args));
          return reason === null ? undefined : { block: true, reason };
        }),
      confirm: async (title, message) => (await api.ui.confirm(title, message)) === true,
    });
}
