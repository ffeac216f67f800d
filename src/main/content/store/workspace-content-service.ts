/*
 * Gives callers one object per workspace folder through which they read, change, back up and close
 * its content. The object is itself the `StoreContext`: it holds the database handle, the clock
 * and the flags, and passes itself to functions that do the work. Opening happens in the
 * constructor, and `tick` is meant to be called repeatedly afterwards, as it compares each look
 * with the one before.
 */
import { realpathSync } from "node:fs";
import { join } from "node:path";
import { backup } from "@main/content/backup/backup";
import { restore } from "@main/content/backup/restore";
import { adoptPristineProfileBlueprint } from "@main/content/commands/adopt-profile-blueprint";
import { type FileIntake, fileIntake, ingest, openPath, originalOf } from "@main/content/commands/files";
import type { ImportedTimes } from "@main/content/commands/page-commands";
import { provisionRecordPages } from "@main/content/commands/provision-record-pages";
import { history, readItem } from "@main/content/commands/read";
import { pinRecord } from "@main/content/commands/record-pins";
import { runCommand } from "@main/content/commands/run-command";
import { WorkspaceContentError } from "@main/content/content-error";
import { isDamage } from "@main/storage/damaged-database";
import type { ContentCommand } from "@shared/content/content-command";
import type { RecordPin } from "@shared/content/record-pins";
import type { ChangeRun } from "@shared/content/types";
import type { ContentReference } from "@shared/content/workspace-references";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import type { Database } from "better-sqlite3";
import { appliedChanges, runChanges } from "./change-runs";
import type { WorkspaceContentStore } from "./content-store";
import { closeDamaged, closeDatabase, openExisting } from "./database";
import { archiveMigration, migrationArchive } from "./migration-archive";
import { referencesTo } from "./reference-index";
import { changesByOthers, snapshotOf } from "./state";
import type { StoreContext } from "./store-context";
import { tick } from "./tick";

/** The content store in a workspace's folder. It answers at once, on the host's one thread. */
export class WorkspaceContentService implements WorkspaceContentStore, StoreContext {
  /**
   * While this is true, the regular look returns at once and scans nothing.
   */
  proposalBatch = false;
  readonly root: string;
  /**
   * Undefined while no database is open; the regular look then reports no change of its own.
   */
  db?: Database;
  openFiles?: StoreContext["openFiles"];
  damaged?: string;
  closed = false;
  readonly fingerprints = new Map<string, { key: string; digest: string }>();
  /** As of the last regular look. */
  private seenByOthers: unknown;

  /**
   * The clock can be passed in. It decides when a status widget is due and stamps the events that
   * `transaction` writes.
   */
  constructor(
    readonly workspaceId: string,
    folder: string,
    readonly now: () => number = Date.now,
  ) {
    // `realpathSync` resolves links and throws when the folder doesn't exist. Refused states are
    // remembered by this path, so two routes to one folder share the same entry.
    this.root = join(realpathSync(folder), "workspace-content");
    openExisting(this);
    // Taken after opening, since it needs the database: what others changed before this moment
    // isn't reported as news by the first `tick`.
    this.seenByOthers = changesByOthers(this.db);
  }

  snapshot() {
    return snapshotOf(this);
  }
  command(command: ContentCommand, importedTimes?: ImportedTimes) {
    try {
      return runCommand(this, command, importedTimes);
    } catch (error) {
      // Ordinary refusals, such as an invalid page tree, pass through unchanged and leave the
      // store open. Just damage to the database closes it.
      if (!isDamage(error)) throw error;
      // It lies beside the state, so that the store could be opened.
      closeDamaged(this);
      throw new WorkspaceContentError("database-damaged");
    }
  }
  read(id: string, revision?: number) {
    return readItem(this, id, revision);
  }
  history(id: string) {
    return history(this, id);
  }
  /**
   * Inside the method the bare name means the imported function, not the method itself; with
   * `this.` in front it would call itself without end. The same holds for the other methods that
   * share a name with their import.
   */
  referencesTo(target: ContentReference) {
    return referencesTo(this, target);
  }
  pinRecord(pin: RecordPin, pinned: boolean) {
    pinRecord(this, pin, pinned);
  }
  provisionRecordPages(model: ZolModel, record: ZolRecord) {
    return provisionRecordPages(this, model, record);
  }
  adoptPristineProfileBlueprint(model: ZolModel, record: ZolRecord) {
    return adoptPristineProfileBlueprint(this, model, record);
  }

  /**
   * Runs the commands without an id or digest; `applyChanges` takes the same path but hands over
   * both, so the two can't drift apart in how they treat a command.
   */
  prepareChanges(commands: ContentCommand[]) {
    return runChanges(this, commands);
  }
  /** `_actor` matters only to a hosted store. */
  applyChanges(id: string, { commands, digest }: ChangeRun, _actor: string) {
    return runChanges(this, commands, { id, digest });
  }
  appliedChanges(id: string) {
    return appliedChanges(this, id);
  }

  ingest(operationId: string, name: string, bytes: Uint8Array, kind: "asset", subjectId: string | null) {
    ingest(this, operationId, name, bytes, kind, subjectId);
  }
  fileIntake(operationId: string, input: FileIntake) {
    return fileIntake(this, operationId, input);
  }
  original(id: string) {
    return originalOf(this, id);
  }
  openPath(id: string) {
    return openPath(this, id);
  }

  backup() {
    return backup(this);
  }
  restore(text: string) {
    restore(this, text);
  }

  /**
   * This store offers no such search: the call throws whatever it is given, as do `reindexFile`
   * and `migrationImport`, while `fileText` answers null.
   */
  searchFiles(): never {
    throw new WorkspaceContentError("invalid");
  }
  fileText() {
    return null;
  }
  reindexFile(): never {
    throw new WorkspaceContentError("missing");
  }
  migrationImport(): never {
    throw new WorkspaceContentError("invalid");
  }
  migrationArchive() {
    return migrationArchive(this);
  }
  /**
   * Once `migrationArchive` finds an archive, `transaction` refuses further changes with
   * "access-removed".
   */
  archiveMigration(expectedRevision: number, target: string, receipt: string) {
    archiveMigration(this, expectedRevision, target, receipt);
  }

  tick() {
    const before = this.seenByOthers;
    this.seenByOthers = changesByOthers(this.db);
    // Whoever read the store meanwhile has others' changes, but the screens beside it don't.
    const isChangedByOthers = before !== undefined && this.seenByOthers !== before;
    // The order matters: `tick` has to run each time. With the flag first, a change by others
    // would skip the scan for outside edits and the widget.
    return tick(this) || isChangedByOthers;
  }
  /**
   * From here on the regular look answers false before it touches the database.
   */
  close() {
    closeDatabase(this);
    this.closed = true;
  }
}
