const LOCAL_ECHO_TTL_MS = 300_000;
const LOCAL_ECHO_MAX = 50;

/**
 * Every user message comes back from the engine: those this window sent and already shows, and those that
 * extensions put in, which show only then. This list tells them apart.
 */
export interface LocalEchoes {
  /** Call before the send, with the exact text the engine gets: the echo can come before the reply. */
  record(text: string): void;
  /** True when the text is the echo of one sent from here. */
  consume(text: string): boolean;
  /** A message sent from here has not come back yet, so no history holds it. */
  isAwaited(): boolean;
  /** For when the chat's lines are replaced: an echo that is still to come must then show. */
  clear(): void;
}

export function createLocalEchoes(): LocalEchoes {
  let pending: { text: string; sentAt: number }[] = [];
  return {
    record(text) {
      pending = [...pending, { text, sentAt: Date.now() }].slice(-LOCAL_ECHO_MAX);
    },
    consume(text) {
      // An echo that never came must not hide a later prompt of the same text.
      pending = pending.filter(({ sentAt }) => Date.now() - sentAt <= LOCAL_ECHO_TTL_MS);
      const index = pending.findIndex((echo) => echo.text === text);
      if (index >= 0) pending.splice(index, 1);
      return index >= 0;
    },
    isAwaited: () => pending.length > 0,
    clear() {
      pending = [];
    },
  };
}
