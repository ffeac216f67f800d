import { errorMessage } from "@shared/util/errors";
import { type ToolCall, toToolCall } from "./tool-call";

// The only file that knows how an engine loads an extension.

/** What the agent is told of a tool. */
export interface ToolDescription {
  description: string;
  /** A JSON schema. */
  parameters: object;
}

/** What an engine passes to an extension's default export. */
interface EngineApi {
  registerCommand(name: string, run: () => unknown): void;
  registerTool(name: string, run: (args: unknown) => unknown, about?: ToolDescription): void;
  onToolCall(
    hook: (call: { name: string; args: unknown }) => Promise<{ block: true; reason: string } | undefined>,
  ): void;
  onPrompt(hook: (prompt: { message: string }) => Promise<{ context: string } | undefined>): void;
  ui: {
    confirm(title: string, message: string): Promise<unknown>;
  };
}

/** An engine, as our extensions see it. */
export interface Engine {
  addCommand(name: string, run: () => void): void;
  /** A tool that throws has failed, with the error's message. */
  addTool(name: string, run: (args: unknown) => string | Promise<string>, about?: ToolDescription): void;
  /** The guard answers with the reason for refusing a call, or null to let it run. */
  guardToolCalls(guard: (call: ToolCall) => Promise<string | null>): void;
  /** What `describe` answers to a message is told to the agent beside it. */
  addContext(describe: (message: string) => Promise<string | null>): void;
  confirm(title: string, message: string): Promise<boolean>;
}

// Read by the agent, so not translated.
const UNCHECKED = "Blocked, since this call could not be checked:";

/** The default export of an extension's entry file. */
export function defineExtension(setUp: (engine: Engine) => void): (api: EngineApi) => void {
  return (api) =>
    setUp({
      addCommand: (name, run) => api.registerCommand(name, run),
      addTool: (name, run, about) => api.registerTool(name, run, about),
      guardToolCalls: (guard) =>
        api.onToolCall(async ({ name, args }) => {
          try {
            const reason = await guard(toToolCall(name, args));
            return reason === null ? undefined : { block: true, reason };
          } catch (error) {
            // An engine may run what its hook fails for, and arguments can be made to have it fail.
            return { block: true, reason: `${UNCHECKED} ${errorMessage(error)}` };
          }
        }),
      addContext: (describe) =>
        api.onPrompt(async ({ message }) => {
          const context = await describe(message);
          return context === null ? undefined : { context };
        }),
      confirm: async (title, message) => (await api.ui.confirm(title, message)) === true,
    });
}
