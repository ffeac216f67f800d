import { randomInt } from "node:crypto";

const BASE = 36;

/** An id such as "ws-1767322445678-k3x9qa": the prefix, the time and random base-36 characters. */
export function newRecordId(prefix: string, randomLength: number, now = Date.now()): string {
  const random = Array.from({ length: randomLength }, () => randomInt(BASE).toString(BASE));
  return `${prefix}-${now}-${random.join("")}`;
}
