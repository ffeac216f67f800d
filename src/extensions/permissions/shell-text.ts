// Shell commands are read by their looks only. That stops the plain disguises, not a program that hides its work.

const SEPARATORS = /[;&|\n\r]/;
const SEPARATORS_AND_NESTING = /[;&|\n\r`()]/;
/** Runs or writes something that a look at the command's beginning doesn't show. */
const HIDDEN_EFFECTS = /[`()<>]|\$[{['"]/;
/** Such as 2>&1, which is neither a separator nor a file. */
const STREAM_JOINS = /(?<=\s)\d*>&\d+(?=[\s;&|]|$)/g;
/** What may stand before a program's name: assignments, keywords, programs that only pass it on, and its folder. */
const PREAMBLE =
  /^(?:(?:\w+=\S*|(?:\S*\/)?(?:[{!]|if|then|else|elif|while|until|do|time|exec|eval|command|env|sudo|nohup|xargs|\w*sh -\w*c)) )*(?:\S*\/)?/;

const QUOTED = /\\.|'[^']*'|"[^"]*"/g;

const unquote = (text: string) => text.replace(/\\\r?\n|['"\\]/g, "");

const split = (text: string, separators: RegExp) =>
  text
    .split(separators)
    .map((part) => part.trim())
    .filter(Boolean);

/** The commands of a chain; none when it may do more than they show. */
export function plainCommands(command: string): string[] {
  const text = command.replace(STREAM_JOINS, "");
  return HIDDEN_EFFECTS.test(text) ? [] : split(text, SEPARATORS);
}

/** Every command in the text, as written and as the shell would see it. */
export function possibleCommands(command: string): string[] {
  const bare = split(unquote(command), SEPARATORS_AND_NESTING).map((part) => part.replace(/\s+/g, " "));
  return [
    command.trim(),
    ...split(command, SEPARATORS_AND_NESTING),
    ...bare,
    ...bare.map((part) => part.replace(PREAMBLE, "")),
  ];
}

const IN_WORD = "[^\\s;&|`()<>=]";

/**
 * Whatever in the text may be a path. Quoted wildcards, as in a regular expression, are none and are blanked. The names
 * in these folders' paths also stay whole: in a command within a command, quotes don't tell which blanks are part of one.
 */
export function possiblePaths(command: string, folders: string[] = []): string[] {
  const text = unquote(command.replace(QUOTED, (quoted) => quoted.replace(/[*?[]|\{(?!HOME\})/g, "_")));
  const names = folders.flatMap((folder) => folder.split(/[\\/]/)).filter((name) => /\s/.test(name));
  const whole = names.map((name) => name.replace(/\W/g, "\\$&"));
  const words = [`${IN_WORD}+`];
  if (whole.length > 0) words.push(`(?:${[...whole, IN_WORD].join("|")})+`);
  return [...new Set(words.flatMap((word) => text.match(new RegExp(word, "gi")) ?? []))];
}

const ENTERED =
  /(?:^|[\s;&|`({])(?:cd|pushd|-C)(?![^\s;&|`()])[^\S\n]*((?:\\+(?:"[^";&|\n]*"|.)|'[^']*'|"[^"]*"|[^\s;&|`()])*)/g;

/** The folders that a command goes to, one after another: a bare `cd` goes home. */
export const foldersEntered = (command: string): string[] =>
  Array.from(command.matchAll(ENTERED), ([, folder]) => unquote(folder || "~"));
