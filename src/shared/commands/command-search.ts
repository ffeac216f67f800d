import { groupIndex } from "./command-groups";
import { type CommandEntry, SKILL_SOURCE, skillDisplayName } from "./oru-command";

/** Lower is better. The first row, which Enter runs, has to be the command the user is typing. */
const MATCH_RANK = {
  exactCommand: 0,
  commandPrefix: 1,
  skillName: 2,
  commandName: 3,
  skillNameContains: 4,
  commandDescription: 5,
  skillDescription: 6,
} as const;

/** `query` is lower-cased and not empty. Undefined when the command doesn't match. */
function matchRank({ name, description, source }: CommandEntry, query: string): number | undefined {
  const isSkill = source === SKILL_SOURCE;
  const bareName = skillDisplayName(name).toLowerCase();
  if (bareName.startsWith(query)) {
    if (isSkill) return MATCH_RANK.skillName;
    return bareName === query ? MATCH_RANK.exactCommand : MATCH_RANK.commandPrefix;
  }
  if (name.toLowerCase().includes(query))
    return isSkill ? MATCH_RANK.skillNameContains : MATCH_RANK.commandName;
  if (!description.toLowerCase().includes(query)) return undefined;
  return isSkill ? MATCH_RANK.skillDescription : MATCH_RANK.commandDescription;
}

/** The matching commands, best first; without a query all of them, group by group. */
export function filterCommands(commands: readonly CommandEntry[], typed: string): CommandEntry[] {
  const query = typed.replace(/^\//, "").trim().toLowerCase();
  return commands
    .flatMap((command) => {
      const rank = query ? matchRank(command, query) : groupIndex(command.source);
      return rank === undefined ? [] : { command, rank };
    })
    .sort((a, b) => a.rank - b.rank)
    .map(({ command }) => command);
}
