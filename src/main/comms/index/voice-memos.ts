/*
 * Reads single recordings from the platform's catalogue, and the owner's titles from a database of
 * their own. Both are opened read-only and closed again after each query. A recording's sound is
 * found by joining its catalogue name to the recordings folder, for the check that it exists as
 * well as for its digest. Reading a recording throws when the catalogue or the entry is missing,
 * while a missing title or sound gives null.
 */
import { existsSync, readFileSync, statSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";
import { sha256 } from "@main/util/digest";
import { isString } from "@shared/util/guards";
import Sqlite, { type Database } from "better-sqlite3";

/** Where the platform keeps its recordings. */
const DEFAULT_ROOT = join(homedir(), "Library/Group Containers/group.com.apple.VoiceMemos.shared/Recordings");
/** The catalogue counts its seconds from 2001. */
const APPLE_EPOCH = 978_307_200;
/**
 * 16 MiB, inclusive. The size is checked before reading, as the whole file is loaded into memory
 * at once.
 */
const MAX_HASH_BYTES = 16_777_216;

/**
 * Serves both as the list of columns that must exist and as the SELECT list.
 */
const COLUMNS = ["ZUNIQUEID", "ZPATH", "ZDATE", "ZDURATION", "ZCUSTOMLABELFORSORTING", "ZENCRYPTEDTITLE"];
const MICROSECONDS = 1_000_000;

/**
 * An empty variable counts as unset. It is read at each call, so a change takes effect without a
 * restart.
 */
const recordingsFolder = (): string => process.env.MORLEX_COMMS_VOICE_MEMOS_DIR || DEFAULT_ROOT;

const catalogPath = (): string => join(recordingsFolder(), "CloudRecordings.db");

const titlesPath = (): string =>
  process.env.MORLEX_COMMS_VOICE_MEMOS_TITLES ||
  join(homedir(), ".local/share/morlex-comms/voice-memos/titles.sqlite");

/** Opened for one request only: other programs own these files. */
function readFrom<Result>(path: string, read: (db: Database) => Result): Result {
  // With a timeout of 0, a database locked by another program fails at once instead of blocking
  // the thread.
  const db = new Sqlite(path, { readonly: true, fileMustExist: true, timeout: 0 });
  try {
    // The result must be complete data, not an open iterator, because the database is closed right
    // after.
    return read(db);
  } finally {
    db.close();
  }
}

/** With microseconds, which a Date can't hold. */
export function isoFromApple(seconds: number): string {
  // Rounds in whole microseconds before splitting, so that a carry reaches the seconds: 0.9999996
  // becomes one full second with the fraction 000000.
  const total = Math.round((seconds + APPLE_EPOCH) * MICROSECONDS);
  const whole = Math.floor(total / MICROSECONDS);
  const fraction = String(total - whole * MICROSECONDS).padStart(6, "0");
  return `${new Date(whole * 1000).toISOString().slice(0, 19)}.${fraction}+00:00`;
}

function audioFile(name: string): { path: string; size: number } | null {
  const path = join(recordingsFolder(), name);
  // A missing file gives undefined, but other failures still throw: currentHash turns them into
  // null, recording passes them on.
  const stats = statSync(path, { throwIfNoEntry: false });
  return stats?.isFile() ? { path, size: stats.size } : null;
}

/** The digest of a recording's sound; null where it can't be read, or is too long to be read for this. */
export function currentHash(name: string): string | null {
  try {
    const file = audioFile(name);
    return file && file.size <= MAX_HASH_BYTES ? sha256(readFileSync(file.path)) : null;
  } catch {
    return null;
  }
}

/** One recording as the platform's catalogue has it. */
function recording(catalogue: Database, id: string) {
  // A missing table gives an empty list here, and so ends in the same error as a missing column.
  const present = catalogue.pragma("table_info(ZCLOUDRECORDING)") as { name: string }[];
  if (!COLUMNS.every((column) => present.some(({ name }) => name === column)))
    throw new Error("unsupported Voice Memos catalog schema");
  const row = catalogue
    .prepare<[string], Record<string, unknown>>(
      `SELECT ${COLUMNS.join(", ")} FROM ZCLOUDRECORDING WHERE ZUNIQUEID = ?`,
    )
    .get(id);
  if (!row) throw new Error("No recording matches that exact ID.");
  const name = row.ZPATH;
  // The name must be a bare file name, since a slash or dots could lead the join out of the
  // recordings folder.
  if (!isString(name) || !name || name.includes("/") || name === "." || name === "..")
    throw new Error("unsafe Voice Memos audio path");
  const [title, label] = [row.ZENCRYPTEDTITLE, row.ZCUSTOMLABELFORSORTING];
  return {
    id,
    apple_title: isString(title) && title ? title : isString(label) ? label : "",
    recorded_at: isoFromApple(Number(row.ZDATE)),
    duration_seconds: Number(row.ZDURATION ?? 0),
    audio_available: audioFile(name) !== null,
    audio_name: name,
  };
}

export const readRecording = (id: string) => {
  const path = catalogPath();
  if (!existsSync(path)) throw new Error("Voice Memos catalog is unavailable.");
  return readFrom(path, (catalogue) => recording(catalogue, id));
};

/** The title that the owner gave the recording in the comms tool. */
export function localTitle(id: string): { title: string; state: unknown } | null {
  const path = titlesPath();
  if (!existsSync(path)) return null;
  const row = readFrom(path, (titles) =>
    titles
      .prepare<[string], { title: unknown; state: unknown }>(
        "SELECT title, state FROM titles WHERE recording_id = ?",
      )
      .get(id),
  );
  // Null means that no title is stored; a title that is no string becomes empty, but its state is
  // kept.
  return row ? { title: isString(row.title) ? row.title : "", state: row.state } : null;
}
