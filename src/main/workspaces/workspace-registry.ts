import { appLog } from "@main/log/app-log";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { BackedUpJsonFile } from "@main/storage/backed-up-json";
import { newRecordId } from "@main/util/record-id";
import { pathsEqual } from "@shared/files/path-compare";
import { t } from "@shared/i18n/translate";
import { isObject, isString } from "@shared/util/guards";
import { WORKSPACE_COLORS, type WorkspaceRecord } from "@shared/workspaces/workspace";
import { z } from "zod";
import { type FormerFolder, findFormer, formerFolder, withFormer } from "./former-folders";

const WORKSPACES_FILE = "workspaces.json";

/** Records are taken as they are, fields of other versions included; only id and folder are indispensable. */
function isUsableRecord(value: unknown): value is WorkspaceRecord {
  return isObject(value) && isString(value.id) && isString(value.path);
}

const withKind = (record: WorkspaceRecord): WorkspaceRecord => ({ ...record, kind: record.kind ?? "folder" });

const storedWorkspaces = z.object({
  workspaces: z.array(z.unknown()).transform((entries) => entries.filter(isUsableRecord).map(withKind)),
  activeWorkspaceId: z.string().nullable().catch(null),
  formerFolders: z.array(formerFolder).optional().catch(undefined),
});

export type NewWorkspace = Omit<WorkspaceRecord, "createdAt" | "lastActiveAt" | "color">;

export const newWorkspaceId = () => newRecordId("ws", 6);

/** The list of workspaces, which of them is active, and the file that keeps both. Records are never mutated. */
export class WorkspaceRegistry {
  /** As stored: it may name no record. */
  activeId: string | null = null;
  private records: readonly WorkspaceRecord[] = [];
  /** Those of listed workspaces don't count: their removal may have failed, or they were opened again. */
  private formerFolders: readonly FormerFolder[] = [];
  private nextColorIndex = 0;
  private readonly file = new BackedUpJsonFile(getGuiDataPath(WORKSPACES_FILE), storedWorkspaces);

  /** In stored order. */
  get all(): readonly WorkspaceRecord[] {
    return this.records;
  }

  find(id: string | null): WorkspaceRecord | null {
    return this.records.find((record) => record.id === id) ?? null;
  }

  findByFolder(path: string): WorkspaceRecord | null {
    return this.records.find((record) => pathsEqual(record.path, path)) ?? null;
  }

  require(workspaceId: string): WorkspaceRecord {
    const record = this.find(workspaceId);
    if (!record) throw new Error(t("errors.workspace.notFound", { workspaceId }));
    return record;
  }

  /** Those whose conversations are still its own: no other workspace is there now, nor was before it in the list. */
  earlierFoldersOf(workspace: WorkspaceRecord): string[] {
    const wasIn = (folder: string) => (record: WorkspaceRecord) =>
      record.earlierFolders?.some((earlier) => pathsEqual(earlier, folder)) === true;
    return (workspace.earlierFolders ?? []).filter(
      (folder) => !this.findByFolder(folder) && this.records.find(wasIn(folder))?.id === workspace.id,
    );
  }

  /** For a new workspace in a folder: the id that the folder had before it was removed, if any. */
  idForFolder(path: string, realPath: string): string {
    return findFormer(this.unlistedFormerFolders(), path, realPath)?.id ?? newWorkspaceId();
  }

  /** Keeps the id of a workspace that is removed, for its folder. */
  keepId(record: WorkspaceRecord, realPath: string): void {
    this.formerFolders = withFormer(this.unlistedFormerFolders(), record, realPath);
  }

  /** Appends a record created now, in the next colour of the cycle. */
  create(fields: NewWorkspace): WorkspaceRecord {
    const now = Date.now();
    const color = WORKSPACE_COLORS[this.nextColorIndex++ % WORKSPACE_COLORS.length] ?? WORKSPACE_COLORS[0];
    const earlierFolders = this.formerFolders.find(({ id }) => id === fields.id)?.earlierFolders;
    const known = earlierFolders && { earlierFolders };
    const record = { ...fields, ...known, createdAt: now, lastActiveAt: now, color };
    this.put(record);
    return record;
  }

  /** Puts a record at `index`, by default last, in place of any other with its id. */
  put(record: WorkspaceRecord, index = this.records.length): void {
    this.remove(record.id);
    this.records = this.records.toSpliced(index, 0, record);
  }

  update(id: string, change: Partial<WorkspaceRecord>): WorkspaceRecord {
    const updated = { ...this.require(id), ...change };
    this.records = this.records.map((record) => (record.id === id ? updated : record));
    return updated;
  }

  remove(id: string): void {
    this.records = this.records.filter((record) => record.id !== id);
  }

  async load(): Promise<void> {
    const stored = await this.file.read();
    this.records = stored?.workspaces ?? [];
    this.activeId = stored?.activeWorkspaceId ?? null;
    this.formerFolders = stored?.formerFolders ?? [];
  }

  /** Changes a record for good, or not at all. */
  async change(id: string, change: Partial<WorkspaceRecord>): Promise<WorkspaceRecord> {
    const before = this.require(id);
    const changed = this.update(id, change);
    const keys = Object.keys(change) as (keyof WorkspaceRecord)[];
    await this.save(() => {
      // What was changed again meanwhile is the later change's to take back.
      const current = this.find(id);
      const own = keys.filter((key) => current?.[key] === changed[key]);
      if (current) this.update(id, Object.fromEntries(own.map((key) => [key, before[key]])));
    });
    return changed;
  }

  /**
   * A change that can't be stored is taken back by `undo`, and fails. Without an `undo` it holds for this run, and goes
   * out with the next save.
   */
  async save(undo?: () => void): Promise<void> {
    try {
      await this.file.write(() => this.toStored());
    } catch (error) {
      console.error("Failed to save workspaces:", error);
      appLog.error("workspaces", `Failed to save ${WORKSPACES_FILE}`, error);
      if (!undo) return;
      undo();
      throw error;
    }
  }

  private toStored(): z.infer<typeof storedWorkspaces> {
    const formerFolders = this.unlistedFormerFolders();
    return {
      workspaces: [...this.records],
      activeWorkspaceId: this.activeId,
      ...(formerFolders.length > 0 && { formerFolders }),
    };
  }

  private unlistedFormerFolders(): FormerFolder[] {
    return this.formerFolders.filter(({ id }) => !this.find(id));
  }
}
