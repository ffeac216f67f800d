import { isOruBuiltInExtensionCommand } from "@shared/commands/oru-command";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import type { EngineCommand, ResponseTo } from "@shared/engine/rpc";
import { isObject } from "@shared/util/guards";

type CatalogCommand = "get_available_commands" | "get_commands";

interface Engine {
  getEngineKind(): AgentEngineKind;
  sendCommand(command: { type: CatalogCommand }): Promise<ResponseTo<CatalogCommand>>;
}

/** The engine's whole command catalogue; empty when it refuses. A request that fails, fails. */
export async function requestCommandCatalog(oru: Engine): Promise<(EngineCommand | string)[]> {
  const type = oru.getEngineKind() === "quon" ? "get_available_commands" : "get_commands";
  const { success, data } = await oru.sendCommand({ type });
  return success === true && Array.isArray(data?.commands) ? data.commands : [];
}

/** The commands a user can run from here; none on any failure. */
export async function fetchCommands(oru: Engine): Promise<(EngineCommand | string)[]> {
  const commands = await requestCommandCatalog(oru).catch(() => []);
  return commands.filter((command) => !isOruBuiltInExtensionCommand(command));
}

/** To be asked before a command is sent: an engine without it would hand the text to the model as an ordinary turn. */
export async function hasExtensionCommand(oru: Engine, command: `/${string}`): Promise<boolean> {
  const commands: unknown[] = await requestCommandCatalog(oru).catch(() => []);
  return commands
    .filter(isObject)
    .some(({ name, source }) => `/${name}` === command && source === "extension");
}
