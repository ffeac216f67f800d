let messageCount = 0;

/** An id for a line or entry that the engine gave none. */
export function generateId(): string {
  return `msg-${Date.now()}-${++messageCount}`;
}
