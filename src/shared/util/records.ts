/** A copy of the map without the given key. */
export function without<Value>(map: Readonly<Record<string, Value>>, key: string): Record<string, Value> {
  const { [key]: _removed, ...rest } = map;
  return rest;
}
