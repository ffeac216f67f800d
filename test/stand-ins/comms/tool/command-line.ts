/**
 * Reads a command line by a pattern such as "person {id} [--days {days}] --json": every word has its place, so that a
 * text may begin with "-". Null when it is another command.
 */
export function readCommand(pattern: string, args: string[]): Record<string, string> | null {
  const fields: Record<string, string> = {};
  let at = 0;
  for (const [, flag, flagged, field, word] of pattern.matchAll(/\[(--\S+) \{(\w+)\}\]|\{(\w+)\}|(\S+)/g)) {
    if (flag) {
      if (args[at] !== flag) continue;
      at++;
    }
    const given = args[at++];
    if (given === undefined || (word && word !== given)) return null;
    const name = flagged ?? field;
    if (name) fields[name] = given;
  }
  return at === args.length ? fields : null;
}
