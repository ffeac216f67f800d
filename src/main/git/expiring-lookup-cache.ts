/** Keeps each answer for a while, counted from the start of its lookup; callers meanwhile share that lookup. */
export class ExpiringLookupCache<Value> {
  private readonly entries = new Map<string, { result: Promise<Value>; expiresAt: number }>();

  constructor(
    private readonly ttlMs: number,
    private readonly now: () => number = () => Date.now(),
  ) {}

  /** `load` must not fail: a failure is a value, and kept like any other. */
  get(key: string, load: () => Promise<Value>): Promise<Value> {
    const entry = this.entries.get(key);
    return entry && entry.expiresAt > this.now() ? entry.result : this.store(key, load());
  }

  set(key: string, value: Value): void {
    this.store(key, Promise.resolve(value));
  }

  delete(key: string): void {
    this.entries.delete(key);
  }

  clear(): void {
    this.entries.clear();
  }

  private store(key: string, result: Promise<Value>): Promise<Value> {
    this.entries.set(key, { result, expiresAt: this.now() + this.ttlMs });
    return result;
  }
}
