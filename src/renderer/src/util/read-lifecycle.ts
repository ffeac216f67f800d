import type { IpcResult } from "@shared/ipc/ipc-result";
import { createStaleGuard } from "@shared/util/stale-guard";

export interface ReadState<Value> {
  /** The last good answer, as long as nothing since then took it back. */
  value: Value | null;
  /** The code of the last failure. */
  error: string | null;
  /** A read is due or under way. */
  loading: boolean;
}

/** After "content" the old value stays until the new one is there; after "connection" it goes at once. */
export type ChangeReason = "content" | "connection";

export const NOTHING_READ = { value: null, error: null, loading: true };

export const keepsOffline = (error: string) => error === "offline";

/** One read that is repeated. Only the reply of the newest attempt counts, and none after a change or the end. */
export class ReadLifecycle<Value> {
  #replies = createStaleGuard();
  #alive = true;
  #state: ReadState<Value> = NOTHING_READ;

  constructor(
    private readonly read: () => Promise<IpcResult<Value>>,
    private readonly publish: (state: ReadState<Value>) => void,
    /** Whether the last value outlives a failure with this code. */
    private readonly keepsValue: (error: string) => boolean = keepsOffline,
    /** Answers what was known before, when a failure leaves no value. */
    private readonly recall?: (error: string) => Promise<Value | null>,
  ) {}

  #update(state: ReadState<Value>): void {
    this.#state = state;
    this.publish(state);
  }

  async #ask(): Promise<IpcResult<Value>> {
    try {
      return await this.read();
    } catch {
      return { ok: false, error: "offline" };
    }
  }

  /** Shows this until the first reply. */
  begin(state: ReadState<Value> = NOTHING_READ): void {
    this.#update(state);
  }

  /** Drops the reply that is under way, since it may be older than the change. */
  invalidate(reason: ChangeReason): void {
    if (!this.#alive) return;
    this.#replies.drop();
    this.#update(reason === "content" ? { ...this.#state, loading: true } : NOTHING_READ);
  }

  async load(): Promise<void> {
    if (!this.#alive) return;
    const isNewest = this.#replies.begin();
    this.#update({ ...this.#state, loading: true });
    const reply = await this.#ask();
    if (!isNewest()) return;
    if (reply.ok) return this.#update({ value: reply.value, error: null, loading: false });
    let value = this.keepsValue(reply.error) ? this.#state.value : null;
    if (!value && this.recall) {
      value = await this.recall(reply.error).catch(() => null);
      if (!isNewest()) return;
    }
    this.#update({ value, error: reply.error, loading: false });
  }

  dispose(): void {
    this.#alive = false;
    this.#replies.drop();
  }
}
