/** A copy with one member replaced, or left out for `undefined`. The path reads "data.orders.0.id". */
export function changed<Value>(value: Value, path: string, member: unknown): Value {
  const copy = structuredClone(value);
  const keys = path.split(".");
  const last = keys.pop() ?? "";
  let holder = copy as Record<string, unknown>;
  for (const key of keys) {
    if (typeof holder[key] !== "object" || holder[key] === null)
      throw new Error(`nothing at "${key}" of ${path}`);
    holder = holder[key] as Record<string, unknown>;
  }
  if (member === undefined) delete holder[last];
  // An assignment to "__proto__" would make no member of that name.
  else Object.defineProperty(holder, last, { value: member, enumerable: true, configurable: true });
  return copy;
}

/** Of these changes, each a path and its new member, the ones that the check lets pass. */
export function accepted<Value>(
  check: (value: unknown) => boolean,
  value: Value,
  changes: [path: string, member: unknown][],
): string[] {
  return changes
    .filter(([path, member]) => check(changed(value, path, member)))
    .map(([path, member]) => `${path} = ${JSON.stringify(member)?.slice(0, 80)}`);
}
