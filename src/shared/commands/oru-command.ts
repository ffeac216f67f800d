import { isObject } from "@shared/util/guards";
import { listOf, recordOf, stringOf } from "@shared/util/loose";

const BUILTIN_SOURCE = "builtin";
export const SKILL_SOURCE = "skill";
const SKILL_COMMAND_PREFIX = "skill:";

/** One row of the command catalog. An unknown source is kept as the engine sent it. */
export interface CommandEntry {
  name: string;
  description: string;
  source: string;
}

/** A command that the application carries out itself instead of sending it to the engine. */
export interface GuiCommand {
  name: string;
  description: string;
  run(): unknown;
}

export function normalizeOruCommands(raw: unknown): CommandEntry[] {
  return listOf(raw)
    .filter(isObject)
    .map(({ name, description, source }) => ({
      name: String(name ?? ""),
      description: String(description ?? ""),
      source: stringOf(source) ?? "extension",
    }))
    .filter(({ name }) => name !== "");
}

/** Commands of extensions built into the engine work only in its terminal interface. */
export function isOruBuiltInExtensionCommand(command: unknown): boolean {
  return recordOf(recordOf(command).sourceInfo).source === "inline";
}

/** The engine's commands, then the application's; one of ours takes the place of an engine built-in of its name. */
export function withGuiCommands(
  commands: readonly CommandEntry[],
  guiCommands: readonly GuiCommand[],
): CommandEntry[] {
  return [
    ...commands.filter((command) => !guiCommandFor(command, guiCommands)),
    ...guiCommands.map(({ name, description }) => ({ name, description, source: BUILTIN_SOURCE })),
  ];
}

/** What to run for a chosen row; undefined when the row is to be inserted as text. */
export function guiCommandFor(
  entry: CommandEntry,
  guiCommands: readonly GuiCommand[],
): GuiCommand | undefined {
  return entry.source === BUILTIN_SOURCE ? guiCommands.find(({ name }) => name === entry.name) : undefined;
}

export function skillDisplayName(name: string): string {
  return name.startsWith(SKILL_COMMAND_PREFIX) ? name.slice(SKILL_COMMAND_PREFIX.length) : name;
}

export function commandDisplayName({ name, source }: CommandEntry): string {
  if (source === SKILL_SOURCE) return skillDisplayName(name);
  return source === BUILTIN_SOURCE ? `/${name}` : name;
}

/** The text a chosen command puts into the composer. */
export function invocationToken(name: string, source: string): string {
  return source === SKILL_SOURCE ? `/${SKILL_COMMAND_PREFIX}${skillDisplayName(name)} ` : `/${name} `;
}

/** Once white space follows the name, the user is typing arguments. */
export function isSlashCommandToken(text: string): boolean {
  return /^\/\S*$/.test(text);
}
