/** What was read from files, each kept while its stamp stays the same; beyond `limit` the oldest entry goes. */
export function createFileCache<Value>(limit: number, read: (path: string) => Promise<Value>) {
  const entries = new Map<string, { stamp: number | string; value: Value }>();
  return async (path: string, stamp: number | string): Promise<Value> => {
    const known = entries.get(path);
    if (known?.stamp === stamp) return known.value;
    const value = await read(path);
    entries.delete(path);
    entries.set(path, { stamp, value });
    const [oldest] = entries.keys();
    if (oldest !== undefined && entries.size > limit) entries.delete(oldest);
    return value;
  };
}
