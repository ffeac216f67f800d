import { readFile } from "node:fs/promises";
import { parseJson } from "@shared/util/json";
import { type WriteOptions, writeFileAtomic } from "./atomic-write";

/** The parsed file, or undefined when it is missing, unreadable or not JSON. */
export function readJsonFile(path: string): Promise<unknown> {
  return readFile(path, "utf8").then(parseJson, () => undefined);
}

export function writeJsonFile(path: string, value: unknown, options?: WriteOptions): Promise<void> {
  return writeFileAtomic(path, JSON.stringify(value, null, 2), options);
}
