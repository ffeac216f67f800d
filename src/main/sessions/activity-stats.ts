import { readFileSync } from "node:fs";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { writeFileAtomic, writeFileAtomicSync } from "@main/storage/atomic-write";
import { readJsonFile } from "@main/storage/json-file";
import type { ActivityStatsResult } from "@shared/sessions/activity";
import { mapWithConcurrency } from "@shared/util/concurrency";
import { createSerialQueue } from "@shared/util/serial-queue";
import { ActivityLedger } from "./activity/activity-ledger";
import { aggregate } from "./activity/aggregate";
import { readModelNames } from "./activity/model-names";
import {
  collectFilesAsync,
  collectFilesSync,
  readActivityAsync,
  readActivitySync,
  tryReading,
} from "./activity/session-scan";
import { type SessionFile, timedFile } from "./files/session-directories";
import { getSessionsRoot } from "./oru-paths";

const STORE_FILE_NAME = "activity-stats.json";
const SAVE_DEBOUNCE_MS = 2_000;
/** Low, so that the scan at start-up leaves the disk to what the user is waiting for. */
const SCAN_CONCURRENCY = 4;

interface ActivityPaths {
  sessionsDir?: string;
  storeFile?: string;
  modelsFile?: string;
}

function reportFailedSave(ledger: ActivityLedger, error: unknown): void {
  ledger.dirty = true;
  console.error("Failed to save activity stats:", error);
}

/** Keeps a summary of every session file it has seen, so the statistics outlive deleted sessions. Never fails. */
export class ActivityStatsStore {
  private ledger?: ActivityLedger;
  private saveTimer?: NodeJS.Timeout;
  /** A request during the first scan waits for it rather than reading every file a second time. */
  private readonly enqueueScan = createSerialQueue();

  constructor(private readonly paths: ActivityPaths = {}) {}

  refresh(now = new Date()): Promise<void> {
    return this.enqueueScan(async () => {
      const ledger = await this.load();
      const files = await collectFilesAsync(this.sessionsDir);
      const changed = files.filter((file) => ledger.needsReading(file, now));
      await mapWithConcurrency(changed, SCAN_CONCURRENCY, (file) => this.rescan(ledger, file));
      this.finishScan(ledger, now);
      this.scheduleSave(ledger);
    });
  }

  async computeStats(now = new Date()): Promise<ActivityStatsResult> {
    await this.refresh(now);
    const { sessions, modelNames } = await this.load();
    return aggregate(sessions, modelNames, now);
  }

  /** Settles when the file's activity is on disk. */
  async captureBeforeDelete(path: string): Promise<void> {
    const ledger = await this.load();
    const file = timedFile(path);
    const activity = file && (await readActivityAsync(file));
    if (!activity) return;
    ledger.record(activity);
    await this.saveAsync(ledger);
  }

  /** Scans and saves at once, for the last pass of a quit. */
  flushSync(now = new Date()): void {
    this.ledger ??= new ActivityLedger(tryReading(() => JSON.parse(readFileSync(this.storeFile, "utf8"))));
    for (const file of collectFilesSync(this.sessionsDir)) {
      const activity = this.ledger.needsReading(file, now) && readActivitySync(file);
      if (activity) this.ledger.record(activity);
    }
    this.finishScan(this.ledger, now);
    this.saveSync(this.ledger);
  }

  private get sessionsDir(): string {
    return this.paths.sessionsDir ?? getSessionsRoot();
  }

  private get storeFile(): string {
    return this.paths.storeFile ?? getGuiDataPath(STORE_FILE_NAME);
  }

  private async load(): Promise<ActivityLedger> {
    if (this.ledger) return this.ledger;
    const stored = await readJsonFile(this.storeFile);
    this.ledger ??= new ActivityLedger(stored);
    return this.ledger;
  }

  private async rescan(ledger: ActivityLedger, file: SessionFile): Promise<void> {
    const before = ledger.entryFor(file.path);
    const activity = await readActivityAsync(file);
    // A capture in the meantime saw the file's final content, and nothing will ever read it again.
    if (activity && ledger.entryFor(file.path) === before) ledger.record(activity);
  }

  private finishScan(ledger: ActivityLedger, now: Date): void {
    ledger.learnModelNames(readModelNames(this.paths.modelsFile));
    ledger.prune(now);
  }

  private scheduleSave(ledger: ActivityLedger): void {
    if (ledger.dirty) this.saveTimer ??= setTimeout(() => this.saveAsync(ledger), SAVE_DEBOUNCE_MS).unref();
  }

  /** The text to write, or undefined when nothing changed. */
  private takeChanges(ledger: ActivityLedger): string | undefined {
    clearTimeout(this.saveTimer);
    this.saveTimer = undefined;
    if (!ledger.dirty) return undefined;
    ledger.dirty = false;
    return ledger.serialize();
  }

  private async saveAsync(ledger: ActivityLedger): Promise<void> {
    const content = this.takeChanges(ledger);
    if (content)
      await writeFileAtomic(this.storeFile, content).catch((error) => reportFailedSave(ledger, error));
  }

  private saveSync(ledger: ActivityLedger): void {
    const content = this.takeChanges(ledger);
    try {
      if (content) writeFileAtomicSync(this.storeFile, content);
    } catch (error) {
      reportFailedSave(ledger, error);
    }
  }
}

export const activityStatsStore = new ActivityStatsStore();
