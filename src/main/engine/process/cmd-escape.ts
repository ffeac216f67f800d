// A Windows command shim can only be started through cmd.exe, which gets one unquoted command line.
// These encodings let every character reach the final program, and none act as an operator.

export interface Invocation {
  file: string;
  args: string[];
}

const NEVER_PASSES = /[\0\r\n]/;
const ARG_NEEDS_QUOTING = /[\s"%!^&|<>()]/;
const PROGRAM_NEEDS_QUOTING = /[\s%!^&|<>()]/;
const NATIVE_PROGRAM_PATTERN = /\.(exe|com)$/i;
const CMD_SHIM_PATTERN = /\.(cmd|bat|ps1)$/i;

function assertPassable(what: "argument" | "program", text: string): void {
  if (NEVER_PASSES.test(text)) {
    throw new Error(
      `${what} contains characters that cannot be passed through cmd.exe: ${JSON.stringify(text)}`,
    );
  }
}

/** Quotes don't stop the expansion of % and !, so each is escaped outside of them. */
const interruptExpansion = (text: string) => text.replace(/[%!]/g, '"^$&"');

export function escapeCmdArg(arg: string): string {
  assertPassable("argument", arg);
  if (arg !== "" && !ARG_NEEDS_QUOTING.test(arg)) return arg;
  const backslashesDoubled = arg.replace(/\\+(?=["%!]|$)/g, "$&$&");
  return `"${interruptExpansion(backslashesDoubled.replaceAll('"', '""'))}"`;
}

export function quoteCmdProgram(program: string): string {
  assertPassable("program", program);
  if (program.includes('"')) {
    throw new Error(
      `program contains a quote and cannot be quoted as a cmd.exe program: ${JSON.stringify(program)}`,
    );
  }
  if (program !== "" && !PROGRAM_NEEDS_QUOTING.test(program)) return program;
  return `"${NATIVE_PROGRAM_PATTERN.test(program) ? program : interruptExpansion(program)}"`;
}

/** For a start whose `shell` option is `viaCmd`. */
export function escapeCmdSpawn(viaCmd: boolean, file: string, args: readonly string[]): Invocation {
  return viaCmd ? { file: quoteCmdProgram(file), args: args.map(escapeCmdArg) } : { file, args: [...args] };
}

export function isCmdShim(isWindows: boolean, script: string): boolean {
  return isWindows && CMD_SHIM_PATTERN.test(script);
}

export function buildNpmPrefixCommand(isWindows: boolean): Invocation {
  return escapeCmdSpawn(isWindows, isWindows ? "npm.cmd" : "npm", ["prefix", "-g"]);
}
