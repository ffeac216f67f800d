import { existsSync, readFileSync, symlinkSync } from "node:fs";
import { delimiter, join } from "node:path";
import { onTestFinished } from "vitest";
import { tempDir } from "./sandbox";

/** Sets environment variables until the test ends. */
export function setEnv(values: Record<string, string>): void {
  const before = Object.keys(values).map((name) => [name, process.env[name]] as const);
  Object.assign(process.env, values);
  onTestFinished(() => {
    for (const [name, value] of before) {
      if (value === undefined) delete process.env[name];
      else process.env[name] = value;
    }
  });
}

/** Puts a stand-in first on PATH, under each of the names, until the test ends. Returns the folder of the links. */
export function putOnPath(standIn: string, names: readonly string[]): string {
  const bin = tempDir("bin");
  for (const name of names) symlinkSync(join(import.meta.dirname, "../stand-ins", standIn), join(bin, name));
  setEnv({ PATH: bin + delimiter + process.env.PATH });
  return bin;
}

/** The finished lines of a log that a stand-in writes; none while the file is missing. */
export function readJsonLines<Line>(path: string): Line[] {
  const lines = existsSync(path) ? readFileSync(path, "utf8").split("\n") : [];
  return lines.slice(0, -1).map((line) => JSON.parse(line));
}
