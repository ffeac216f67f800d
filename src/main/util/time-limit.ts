/**
 * Runs work whose signal ends it with the caller's, or when its time is up. The timer holds on to what it aborts:
 * a plain `AbortSignal.timeout` inside `AbortSignal.any` may be collected as garbage, and then never fires.
 */
export async function withTimeLimit<Result>(
  timeoutMs: number,
  signal: AbortSignal,
  work: (signal: AbortSignal) => Promise<Result>,
): Promise<Result> {
  const overdue = new AbortController();
  const timer = setTimeout(() => overdue.abort(), timeoutMs);
  try {
    return await work(AbortSignal.any([signal, overdue.signal]));
  } finally {
    clearTimeout(timer);
  }
}
