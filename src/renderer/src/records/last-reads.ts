import type { ChangeReason, ReadState } from "@renderer/util/read-lifecycle";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { createContext } from "react";

/** Whole answers are kept, and those about money can be long. */
const MAX_KEPT = 100;

interface LastRead {
  workspaceId: string;
  value: unknown;
  /** The records changed since, maybe by the user's own hand: to show this as current could make them write it twice. */
  isOutdated: boolean;
}

/**
 * What views last read of a hosted workspace, for those that open next: a tab that the user comes back to is there at
 * once, and stays there while the service is away.
 */
export class LastReads {
  readonly #reads = new Map<string, LastRead>();

  /** Takes note of how a read ended. Being offline says nothing about the value. */
  keep(workspaceId: string, key: string, { value, error }: ReadState<unknown>): void {
    if (error === "offline") return;
    this.#reads.delete(key);
    if (error !== null) return;
    this.#reads.set(key, { workspaceId, value, isOutdated: false });
    const [oldest] = this.#reads.keys();
    if (oldest !== undefined && this.#reads.size > MAX_KEPT) this.#reads.delete(oldest);
  }

  /** What a view begins with until it has read for itself, on a screen that tells this error. */
  first(key: string, shownError: string | null): ReadState<unknown> | undefined {
    const last = this.#reads.get(key);
    const isAway = shownError === "offline";
    // Whoever was refused the rest of the screen may no longer see this either.
    if (!last || (!isAway && (last.isOutdated || shownError !== null))) return undefined;
    return { value: last.value, error: isAway ? "offline" : null, loading: true };
  }

  /** What is left to show once the service turns out to be away. */
  last(key: string): unknown {
    return this.#reads.get(key)?.value ?? null;
  }

  /** With another connection, what was read may be somebody else's. The personal space may come over any of them. */
  change(workspaceId: string, reason: ChangeReason): void {
    for (const [key, read] of this.#reads) {
      const isPersonal = read.workspaceId === PERSONAL_CONTENT_WORKSPACE_ID;
      if (reason === "connection" && (isPersonal || read.workspaceId === workspaceId))
        this.#reads.delete(key);
      else if (read.workspaceId === workspaceId) read.isOutdated = true;
    }
  }
}

/** Of the window. Without one, every view begins with nothing. */
export const LastReadsContext = createContext<LastReads | null>(null);
