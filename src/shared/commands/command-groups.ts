import type { TextKey, Translate } from "@shared/i18n/translate";
import type { CommandEntry } from "./oru-command";

/** The sources with a group of their own, in display order. */
const GROUP_SOURCES = ["skill", "prompt", "builtin", "extension"] as const;
const OTHER_GROUP_ID = "other";

type CommandGroupId = (typeof GROUP_SOURCES)[number] | typeof OTHER_GROUP_ID;

interface CommandGroup {
  id: CommandGroupId;
  label: string;
  items: CommandEntry[];
}

export interface GroupedCommands {
  grouped: CommandGroup[];
  /** All rows in the order shown; the keyboard selection counts in it. */
  flat: CommandEntry[];
}

const GROUP_LABEL_KEYS = {
  skill: "common.skills",
  prompt: "commandGroups.prompts",
  builtin: "commandGroups.commands",
  extension: "commandGroups.extensions",
  other: "commandGroups.other",
} as const satisfies Record<CommandGroupId, TextKey>;

function groupIdOf(source: string): CommandGroupId {
  return GROUP_SOURCES.find((known) => known === source) ?? OTHER_GROUP_ID;
}

export function groupIndex(source: string): number {
  const id = groupIdOf(source);
  return id === OTHER_GROUP_ID ? GROUP_SOURCES.length : GROUP_SOURCES.indexOf(id);
}

function groupLabel(groupId: CommandGroupId, translate: Translate): string {
  return translate(GROUP_LABEL_KEYS[groupId]);
}

export function commandSourceLabel(source: string, translate: Translate): string {
  const id = groupIdOf(source);
  return id === OTHER_GROUP_ID ? source : translate(`commandSources.${id}`);
}

/** Groups come in the order of their first row, so the group of the best match leads. */
export function groupCommands(commands: readonly CommandEntry[], translate: Translate): GroupedCommands {
  const ids = new Set(commands.map(({ source }) => groupIdOf(source)));
  const grouped = [...ids].map((id) => ({
    id,
    label: groupLabel(id, translate),
    items: commands.filter(({ source }) => groupIdOf(source) === id),
  }));
  return { grouped, flat: grouped.flatMap(({ items }) => items) };
}
