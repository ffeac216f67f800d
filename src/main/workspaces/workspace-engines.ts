import { OruRpcManager } from "@main/engine/oru-rpc-manager";
import { createEmitter } from "@shared/util/emitter";

/** Makes every engine object, and keeps the one each workspace has for as long as it has no session runtime. */
export class WorkspaceEngines {
  private readonly byWorkspace = new Map<string, OruRpcManager>();
  private readonly created = createEmitter<[OruRpcManager]>();
  readonly onCreated = this.created.on;

  /** `register` runs before the listeners, so that they can already look up the object's owner. */
  create<Owner>(register: (engine: OruRpcManager) => Owner): Owner {
    const engine = new OruRpcManager();
    const owner = register(engine);
    this.created.emit(engine);
    return owner;
  }

  ensure(workspaceId: string): void {
    if (!this.byWorkspace.has(workspaceId))
      this.create((engine) => this.byWorkspace.set(workspaceId, engine));
  }

  get all(): OruRpcManager[] {
    return [...this.byWorkspace.values()];
  }

  of(workspaceId: string): OruRpcManager | null {
    return this.byWorkspace.get(workspaceId) ?? null;
  }

  workspaceIdOf(engine: OruRpcManager): string | null {
    return [...this.byWorkspace].find(([, own]) => own === engine)?.[0] ?? null;
  }

  /** Resolves when the process has let go of the workspace's folder. */
  async discard(workspaceId: string): Promise<void> {
    await this.of(workspaceId)?.stopAndWait();
    this.byWorkspace.delete(workspaceId);
  }

  stopAll(): void {
    for (const engine of this.all) engine.stop();
    this.byWorkspace.clear();
  }
}
