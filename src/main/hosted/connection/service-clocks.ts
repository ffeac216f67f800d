/**
 * What the clocks of the services show. This machine's own may be wrong by hours, or be set at any moment, so it is only
 * asked how much time has passed since a service last answered.
 */
export function createServiceClocks() {
  /** What each showed when ours of passed time began. */
  const starts = new Map<string, number>();
  return {
    hear(origin: string, { headers }: Response): void {
      const time = Date.parse(headers.get("date") ?? "") || Date.now();
      starts.set(origin, time - performance.now());
    },
    /** Undefined until the service has answered this run. */
    now(origin: string): number | undefined {
      const start = starts.get(origin);
      return start === undefined ? undefined : start + performance.now();
    },
  };
}
