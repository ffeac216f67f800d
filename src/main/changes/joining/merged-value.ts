import { canonicalChange } from "@shared/util/canonical";

export const isSame = (one: unknown, other: unknown) => canonicalChange([one]) === canonicalChange([other]);

/** What only one has changed is as that one left it. */
export function mergedValue<Value>(old: Value, own: Value, newer: Value, mergeBoth: () => Value): Value {
  if (isSame(own, old)) return newer;
  return isSame(newer, old) || isSame(newer, own) ? own : mergeBoth();
}

/** Each one for itself: a line that one makes red and the other bold is both. Of two colours, it has the newer. */
export function mergedProps<Props extends object>(old: Props, own: Props, newer: Props): Props {
  const values = Object.keys({ ...old, ...own, ...newer }).map((key) => {
    const [was, mine, theirs] = [old, own, newer].map((props): unknown => Reflect.get(props, key));
    return [key, mergedValue(was, mine, theirs, () => theirs)];
  });
  return Object.fromEntries(values.filter(([, value]) => value !== undefined));
}
