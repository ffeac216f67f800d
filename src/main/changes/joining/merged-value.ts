import { canonicalChange } from "@shared/util/canonical";

export const isSame = (one: unknown, other: unknown) => canonicalChange([one]) === canonicalChange([other]);

/** What only one has changed is as that one left it. */
export function mergedValue<Value>(old: Value, own: Value, newer: Value, mergeBoth: () => Value): Value {
  if (isSame(own, old)) return newer;
  return isSame(newer, old) || isSame(newer, own) ? own : mergeBoth();
}
