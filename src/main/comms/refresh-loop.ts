const INTERVAL_MS = 300_000;
/** The wait doubles with each failed cycle, so many times. */
const MAX_DOUBLINGS = 4;

/** Runs a cycle at regular times while it is started, and never two at once. */
export class CommsRefreshLoop {
  private running: Promise<void> | undefined;
  private timer: NodeJS.Timeout | undefined;
  private isStopped = true;
  private failures = 0;
  private cancellation = new AbortController();

  constructor(
    private readonly cycle: (signal: AbortSignal) => Promise<void>,
    private readonly interval = INTERVAL_MS,
  ) {}

  start(): void {
    if (!this.isStopped) return;
    this.isStopped = false;
    void this.tick();
  }

  stop(): void {
    this.isStopped = true;
    this.cancellation.abort();
    clearTimeout(this.timer);
  }

  /** Resolves when the cycle is over, however it went. */
  tick(): Promise<void> {
    this.running ??= this.run();
    return this.running;
  }

  private async run(): Promise<void> {
    clearTimeout(this.timer);
    this.cancellation = new AbortController();
    const { signal } = this.cancellation;
    try {
      await this.cycle(signal);
      this.failures = 0;
    } catch {
      this.failures = Math.min(this.failures + 1, MAX_DOUBLINGS);
    }
    this.running = undefined;
    if (this.isStopped) return;
    // Stopped and started again while it ended: the new start still waits for its first cycle.
    if (signal.aborted) return void this.tick();
    this.timer = setTimeout(() => void this.tick(), this.interval * 2 ** this.failures);
    this.timer.unref();
  }
}
