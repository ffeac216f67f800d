import { FileService } from "@main/files/file-service";
import { startGitFirstIn } from "@main/git/start-git";
import type { FileChangeEvent } from "@shared/files/types";
import { createEmitter } from "@shared/util/emitter";
import type { WorkspaceRegistry } from "./workspace-registry";

/**
 * The file service of every workspace. Only the active one is watched: its git head always, its files while a
 * view asks for their changes.
 */
export class WorkspaceFiles {
  readonly changes = createEmitter<[FileChangeEvent]>();
  readonly onFileChange = this.changes.on;
  private readonly services = new Map<string, FileService>();
  private demanded = false;
  private diskWatched: FileService | null = null;
  private gitWatched: FileService | null = null;

  constructor(private readonly registry: WorkspaceRegistry) {}

  getFileService(workspaceId: string | null): FileService | null {
    return workspaceId === null ? null : (this.services.get(workspaceId) ?? null);
  }

  getActiveFileService(): FileService | null {
    return this.getFileService(this.registry.activeId);
  }

  getWatchedWorkspaceId(): string | null {
    return [...this.services].find(([, service]) => service === this.diskWatched)?.[0] ?? null;
  }

  ensure(workspaceId: string, root: string): void {
    if (!this.services.has(workspaceId)) this.services.set(workspaceId, new FileService(root));
  }

  /** A file service is bound to its folder, so another folder takes another service. */
  moveTo(workspaceId: string, root: string): void {
    this.services.set(workspaceId, new FileService(root));
    this.rearm();
  }

  discard(workspaceId: string): void {
    this.services.delete(workspaceId);
    this.rearm();
  }

  setFileWatchDemand(demanded: boolean): void {
    this.demanded = demanded;
    this.rearm();
  }

  /** Moves the watchers to where they belong; those already there stay untouched. */
  rearm(): void {
    const active = this.getActiveFileService();
    if (this.gitWatched !== active) {
      this.gitWatched?.stopGitWatching();
      this.gitWatched = active;
      startGitFirstIn(active?.workspacePath);
      active?.startGitWatching(this.changes.emit);
    }
    const wanted = this.demanded ? active : null;
    if (this.diskWatched !== wanted) {
      this.diskWatched?.stopWatching();
      this.diskWatched = wanted;
      wanted?.startWatching(this.changes.emit);
    }
  }

  stopAll(): void {
    this.services.clear();
    this.setFileWatchDemand(false);
  }
}
