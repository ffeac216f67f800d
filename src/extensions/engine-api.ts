import { type ToolCall, toToolCall } from "./tool-call";

// The only file that knows how an engine loads an extension.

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

/** An engine, as our extensions see it. */
export interface Engine {
  addCommand(name: string, run: () => void): void;
  addTool(name: string, run: () => string): void;
  /** The guard answers with the reason for refusing a call, or null to let it run. */
  guardToolCalls(guard: (call: ToolCall) => Promise<string | null>): void;
  confirm(title: string, message: string): Promise<boolean>;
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
