import { stat } from "node:fs/promises";
import { parseSessionLines, type SessionEntry, streamLines } from "@main/sessions/files/session-lines";
import { createSerialQueue } from "@shared/util/serial-queue";
import { entryChars, type PersistedSession, sessionTranscript } from "./agent-history";
import { MAX_PERSISTED_SESSION_CACHE_BYTES, MAX_PERSISTED_SESSION_FILE_BYTES } from "./limits";
import { stringValue } from "./values";

const PERSISTED_SESSION_ENTRY_OVERHEAD_BYTES = 512;
const BYTES_PER_CHAR = 2;

function persistedSessionBytes(path: string, session: PersistedSession | null): number {
  const { sessionName = "", firstUserText = "", history = [] } = session ?? {};
  const chars = history.reduce(
    (sum, entry) => sum + entryChars(entry),
    path.length + sessionName.length + firstUserText.length,
  );
  return PERSISTED_SESSION_ENTRY_OVERHEAD_BYTES + BYTES_PER_CHAR * chars;
}

async function parsePersistedSession(path: string): Promise<PersistedSession | null> {
  // A little at a time: the session of a working agent is read again at every poll.
  const entries: SessionEntry[] = [];
  for await (const line of streamLines(path)) entries.push(...parseSessionLines(line));
  const sessionName = stringValue(entries.findLast(({ type }) => type === "session_info")?.name);
  // A copy, because a text that was cut keeps the whole one alive, beyond the budget.
  return sessionName ? structuredClone({ sessionName, ...sessionTranscript(entries) }) : null;
}

/**
 * Reads named sessions, and remembers them, as well as which files are none, until a file changes.
 * Beyond `budget` bytes the least recently used are forgotten.
 */
export function createPersistedSessionReader(budget = MAX_PERSISTED_SESSION_CACHE_BYTES) {
  const cache = new Map<string, { stamp: string; bytes: number; value: PersistedSession | null }>();
  let cacheBytes = 0;

  function forget(path: string) {
    cacheBytes -= cache.get(path)?.bytes ?? 0;
    cache.delete(path);
  }

  function remember(path: string, stamp: string, value: PersistedSession | null) {
    forget(path);
    const bytes = persistedSessionBytes(path, value);
    cache.set(path, { stamp, bytes, value });
    cacheBytes += bytes;
    for (const oldest of cache.keys()) {
      if (cacheBytes <= budget) break;
      forget(oldest);
    }
    return value;
  }

  async function read(path: string): Promise<PersistedSession | null> {
    const { mtimeMs, size } = await stat(path);
    const stamp = `${mtimeMs}:${size}`;
    const known = cache.get(path);
    if (known?.stamp === stamp) return remember(path, stamp, known.value);
    if (size > MAX_PERSISTED_SESSION_FILE_BYTES) return remember(path, stamp, null);
    return remember(path, stamp, await parsePersistedSession(path));
  }

  // One file at a time, so that overlapping polls parse none twice.
  const inTurn = createSerialQueue();
  return (path: string) => inTurn(() => read(path)).catch(() => null);
}
