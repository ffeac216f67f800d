import { appendFileSync, mkdirSync, readFileSync, renameSync, statSync } from "node:fs";
import { appendFile, mkdir, readFile, rename, stat } from "node:fs/promises";
import { dirname } from "node:path";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { keepToOwner } from "@main/storage/keep-to-owner";
import type { AppLogEntry, AppLogLevel } from "@shared/log/app-log-entry";
import { createSerialQueue } from "@shared/util/serial-queue";
import { describeLogDetail, formatLogLines, parseLogLines } from "./log-lines";

const LOG_FILE_NAME = "app-log.jsonl";
const MAX_RECENT_ENTRIES = 200;
const SAVE_DEBOUNCE_MS = 2000;
const ROTATE_ABOVE_BYTES = 512 * 1024;
/** An error may name a person's files. */
const OWNER_ONLY = { mode: 0o600 };

interface AppLogDeps {
  logPath?: string;
  now?(): number;
  flushDelayMs?: number;
}

/** The latest entries in memory, and all of them, a moment later, in a file. Never give it a secret or user content. */
export class AppLog {
  private path: string | undefined;
  private readonly now: () => number;
  private readonly flushDelayMs: number;
  private readonly enqueueWrite = createSerialQueue();
  /** Null until it has been seeded with the tail of earlier runs. */
  private recent: AppLogEntry[] | null = null;
  private readonly pending = new Set<AppLogEntry>();
  private flushTimer: NodeJS.Timeout | undefined;

  constructor({ logPath, now = () => Date.now(), flushDelayMs = SAVE_DEBOUNCE_MS }: AppLogDeps = {}) {
    this.path = logPath;
    this.now = now;
    this.flushDelayMs = flushDelayMs;
  }

  info(scope: string, message: string, detail?: unknown): void {
    this.log("info", scope, message, detail);
  }

  warn(scope: string, message: string, detail?: unknown): void {
    this.log("warn", scope, message, detail);
  }

  error(scope: string, message: string, detail?: unknown): void {
    this.log("error", scope, message, detail);
  }

  log(level: AppLogLevel, scope: string, message: string, detail?: unknown): void {
    const recent = this.seededRing();
    const entry: AppLogEntry = { ts: this.now(), level, scope, message };
    const described = describeLogDetail(detail);
    if (described !== undefined) entry.detail = described;

    recent.push(entry);
    if (recent.length > MAX_RECENT_ENTRIES) recent.shift();
    this.pending.add(entry);
    this.flushTimer ??= setTimeout(() => {
      this.flushTimer = undefined;
      this.enqueueWrite(() => this.flush()).catch(reportWriteFailure);
    }, this.flushDelayMs).unref();
  }

  /** Oldest first, earlier runs included. */
  getRecent(): AppLogEntry[] {
    return [...this.seededRing()];
  }

  readPersisted(): Promise<AppLogEntry[]> {
    return readFile(this.logPath(), "utf8").then(parseLogLines, () => []);
  }

  logPath(): string {
    this.path ??= getGuiDataPath(LOG_FILE_NAME);
    return this.path;
  }

  /** For the last pass of a quit, where nothing can be awaited. */
  flushSync(): void {
    clearTimeout(this.flushTimer);
    this.flushTimer = undefined;
    if (this.pending.size === 0) return;
    const path = this.logPath();
    try {
      mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
      rotateSync(path);
      appendFileSync(path, formatLogLines([...this.pending]), OWNER_ONLY);
      this.pending.clear();
    } catch (error) {
      reportWriteFailure(error);
    }
  }

  private async flush(): Promise<void> {
    if (this.pending.size === 0) return;
    const path = this.logPath();
    await mkdir(dirname(path), { recursive: true, mode: 0o700 });
    await rotate(path);
    const batch = [...this.pending];
    await appendFile(path, formatLogLines(batch), OWNER_ONLY);
    for (const entry of batch) this.pending.delete(entry);
  }

  private seededRing(): AppLogEntry[] {
    if (!this.recent) {
      keepToOwner(this.logPath());
      this.recent = readEntriesSync(this.logPath()).slice(-MAX_RECENT_ENTRIES);
    }
    return this.recent;
  }
}

function readEntriesSync(path: string): AppLogEntry[] {
  try {
    return parseLogLines(readFileSync(path, "utf8"));
  } catch {
    return [];
  }
}

async function rotate(path: string): Promise<void> {
  try {
    if ((await stat(path)).size > ROTATE_ABOVE_BYTES) await rename(path, `${path}.1`);
  } catch {
    // No file yet, or one that can't be moved: the entries are appended either way.
  }
}

function rotateSync(path: string): void {
  try {
    if (statSync(path).size > ROTATE_ABOVE_BYTES) renameSync(path, `${path}.1`);
  } catch {
    // As in `rotate`.
  }
}

function reportWriteFailure(error: unknown): void {
  console.error("[app-log] Failed to write log file:", error);
}

export const appLog = new AppLog();
