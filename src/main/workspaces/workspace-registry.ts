import { appLog } from "@main/log/app-log";
import { newRecordId } from "@main/util/record-id";
import { pathsEqual } from "@shared/files/path-compare";
import { t } from "@shared/i18n/translate";
import { WORKSPACE_COLORS, type WorkspaceRecord } from "@shared/workspaces/workspace";
import { openWorkspacesFile, WORKSPACES_FILE } from "./workspaces-file";

export type NewWorkspace = Omit<WorkspaceRecord, "createdAt" | "lastActiveAt" | "color">;

export const newWorkspaceId = () => newRecordId("ws", 6);

/** The list of workspaces, which of them is active, and the file that keeps both. Records are never mutated. */
export class WorkspaceRegistry {
  /** As stored: it may name no record. */
  activeId: string | null = null;
  private records: readonly WorkspaceRecord[] = [];
  private nextColorIndex = 0;
  private readonly file = openWorkspacesFile();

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

  /** Appends a record created now, in the next colour of the cycle. */
  create(fields: NewWorkspace): WorkspaceRecord {
    const now = Date.now();
    const color = WORKSPACE_COLORS[this.nextColorIndex++ % WORKSPACE_COLORS.length] ?? WORKSPACE_COLORS[0];
    const record = { ...fields, createdAt: now, lastActiveAt: now, color };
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
  }

  /** Only a strict save fails with its write; otherwise the change stays in memory for the next save. */
  async save(strict = false): Promise<void> {
    try {
      await this.file.write(() => ({ workspaces: [...this.records], activeWorkspaceId: this.activeId }));
    } catch (error) {
      console.error("Failed to save workspaces:", error);
      appLog.error("workspaces", `Failed to save ${WORKSPACES_FILE}`, error);
      if (strict) throw error;
    }
  }
}
