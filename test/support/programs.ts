/*
 * Looks up programs on the PATH and writes small Node scripts that take the place of real ones.
 * Each run of such a script logs its arguments as one JSON line, which the test reads back through
 * the returned object.
 */
import { spawnSync } from "node:child_process";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";

export const isInstalled = (program: string) => spawnSync("which", [program]).status === 0;

export interface Reply {
  stdout?: string;
  stderr?: string;
  exitCode?: number;
}

/** Puts a program into `folder` that notes its arguments and gives a fixed reply. */
export function standInProgram(folder: string, name: string, reply: Reply = {}) {
  const log = join(folder, `${name}.calls`);
  // Called again later, it rewrites only the script, so the log keeps the earlier calls.
  const answerWith = ({ stdout = "", stderr = "", exitCode = 0 }: Reply) =>
    writeFileSync(
      join(folder, name),
      `#!${process.execPath}
      const fs = require("node:fs");
      fs.appendFileSync(${JSON.stringify(log)}, JSON.stringify(process.argv.slice(2)) + "\\n");
      fs.writeSync(1, ${JSON.stringify(stdout)});
      fs.writeSync(2, ${JSON.stringify(stderr)});
      process.exit(${exitCode});`,
      { mode: 0o755 },
    );
  answerWith(reply);
  return {
    answerWith,
    // Empty before the first run, which creates the log.
    calls: (): string[][] =>
      existsSync(log)
        ? readFileSync(log, "utf8")
            .trim()
            .split("\n")
            .map((line) => JSON.parse(line))
        : [],
  };
}
