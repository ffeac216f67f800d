/** Holds the latest text, and commits it once no newer one has come for `delayMs`. */
export function createDebouncedBuffer(delayMs: number, commit: (text: string) => void) {
  let pending: string | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function cancel(): void {
    clearTimeout(timer);
    pending = null;
  }

  /** Commits now, and returns what it committed. */
  function flush(): string | null {
    const text = pending;
    cancel();
    if (text !== null) commit(text);
    return text;
  }

  function push(text: string): void {
    cancel();
    pending = text;
    timer = setTimeout(flush, delayMs);
  }

  return { push, flush, cancel };
}
