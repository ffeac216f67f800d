import type { CommsMemoryOutbox } from "./comms-memory-outbox";

const INTERVAL_MS = 300_000;

/** Tries now and then to send what waits; what fails waits on. Returns what ends it. */
export function flushRegularly(outbox: CommsMemoryOutbox): () => void {
  const flush = () => void outbox.flush().catch(() => {});
  const timer = setInterval(flush, INTERVAL_MS);
  timer.unref();
  flush();
  return () => clearInterval(timer);
}
