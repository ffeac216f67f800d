import { sessionIdFromPath } from "@shared/sessions/session-id";
import { isObject, isString } from "@shared/util/guards";
import type { SessionFile } from "../files/session-directories";
import { toMap } from "../label-file";
import { dayKeyBefore, localDayKey } from "./local-days";
import { type SessionActivity, sessionActivity } from "./session-tally";

const STORE_VERSION = 1;
const RETENTION_DAYS = 400;

const firstKeptDay = (now: Date) => dayKeyBefore(now, RETENTION_DAYS);

const isSessionActivity = (value: unknown): value is SessionActivity =>
  sessionActivity.safeParse(value).success;

/** The content of the statistics file, in memory. */
export class ActivityLedger {
  readonly sessions: Map<string, SessionActivity>;
  readonly modelNames: Map<string, string>;
  /** Changed since it was last saved. */
  dirty = false;
  /** Files that were read and held no day that counts, with their times. A copied history is all new to the disk. */
  private readonly spent = new Map<string, number>();

  constructor(stored: unknown) {
    const { sessions, modelNames } = isObject(stored) && isObject(stored.sessions) ? stored : {};
    this.sessions = toMap(sessions, isSessionActivity);
    this.modelNames = toMap(modelNames, isString);
  }

  entryFor(path: string): SessionActivity | undefined {
    return this.sessions.get(sessionIdFromPath(path));
  }

  /** A file that was last written before the days that count holds none of them. */
  needsReading({ path, modifiedAt }: SessionFile, now: Date): boolean {
    if (localDayKey(new Date(modifiedAt)) < firstKeptDay(now) || this.spent.get(path) === modifiedAt)
      return false;
    const entry = this.entryFor(path);
    return entry?.filePath !== path || entry.mtimeMs !== modifiedAt;
  }

  record(activity: SessionActivity): void {
    this.sessions.set(sessionIdFromPath(activity.filePath), activity);
    this.dirty = true;
  }

  /** Names are never removed: a model that left the models file is still in the statistics. */
  learnModelNames(names: ReadonlyMap<string, string>): void {
    for (const [id, name] of names) {
      this.dirty ||= this.modelNames.get(id) !== name;
      this.modelNames.set(id, name);
    }
  }

  prune(now: Date): void {
    const cutOff = firstKeptDay(now);
    for (const [sessionId, { days, filePath, mtimeMs }] of this.sessions) {
      if (Object.keys(days).some((day) => day >= cutOff)) continue;
      this.sessions.delete(sessionId);
      this.spent.set(filePath, mtimeMs);
      this.dirty = true;
    }
  }

  serialize(): string {
    return JSON.stringify({
      version: STORE_VERSION,
      sessions: Object.fromEntries(this.sessions),
      modelNames: Object.fromEntries(this.modelNames),
    });
  }
}
