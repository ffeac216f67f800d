import { isObject } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";

const DATA_OPENING = ',"data":"';
const DATA_CLOSING = '"}';

/** A piece that ends with its data, without that megabyte going through the parser; else undefined. */
function parseChunkLine(line: string): object | undefined {
  const start = line.indexOf(DATA_OPENING) + DATA_OPENING.length;
  const end = line.length - DATA_CLOSING.length;
  if (start < DATA_OPENING.length || start > end || !line.endsWith(DATA_CLOSING)) return undefined;
  const data = line.slice(start, end);
  if (data.includes('"') || data.includes("\\")) return undefined;
  const rest = parseJson(line.slice(0, start) + DATA_CLOSING);
  return isObject(rest) && rest.type === "rpc_chunk" ? { ...rest, data } : undefined;
}

/** As `JSON.parse`, but faster on the pieces of a large reply. */
export function parseLine(line: string): unknown {
  return parseChunkLine(line) ?? JSON.parse(line);
}

export function nestsDeeperThan(levels: number, value: unknown): boolean {
  if (typeof value !== "object" || value === null) return false;
  if (levels === 0) return true;
  if (Array.isArray(value)) return value.some((item) => nestsDeeperThan(levels - 1, item));
  for (const key in value) if (nestsDeeperThan(levels - 1, value[key as keyof object])) return true;
  return false;
}
