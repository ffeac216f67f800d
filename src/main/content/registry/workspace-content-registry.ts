import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { contentErrorCode, refuseUnless } from "@main/content/content-error";
import type { WorkspaceContentStore } from "@main/content/store/content-store";
import { mustReopen } from "@main/content/store/database";
import { lookAt } from "@main/content/store/look-at";
import { readState } from "@main/content/store/state";
import { WorkspaceContentService } from "@main/content/store/workspace-content-service";
import type { HostedConnectionService } from "@main/hosted/hosted-connection-service";
import { contentId } from "@shared/content/content-id";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { hasOwnContent } from "@shared/content/own-content";
import { isPersonalSpace, personalSpaceOf, workspaceBeside } from "@shared/content/personal-space";
import type {
  ContentLibrary,
  ContentPage,
  LibraryEntry,
  NotesMigrationState,
  PageSummary,
} from "@shared/content/types";
import type { HostedBinding, HostedConnection } from "@shared/hosted/hosted-workspace";
import { isSameAccount, personalConnection } from "@shared/hosted/personal-connection";
import { isString } from "@shared/util/guards";
import { createSerialQueue } from "@shared/util/serial-queue";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { createFolderCheck } from "./folder-check";
import { createHttpsContentStore } from "./https-content-store";
import { migrateLegacyNotes } from "./legacy-notes";
import { copyTemplate } from "./template-copy";

/** A workspace as the content half sees it; the personal space counts as one. */
type ContentWorkspace = Pick<WorkspaceRecord, "id" | "name" | "path"> &
  Partial<Pick<WorkspaceRecord, "kind">>;

interface HostedSide {
  connections: HostedConnectionService;
  activeWorkspace: () => string | null;
}

/** A template copy's id leaves room for the endings of what is made with it. */
const MAX_OPERATION_ID_LENGTH = 90;

const isPersonal = (id: string) => id === PERSONAL_CONTENT_WORKSPACE_ID;

/** Knows which store holds the content of a workspace: one in its folder, or one at the hosted service. */
export class WorkspaceContentRegistry {
  private readonly localStores = new Map<string, { path: string; store: WorkspaceContentService }>();
  /** Where another store has taken the place on the disk since the last look, whoever noticed it. */
  private readonly replaced = new Set<string>();
  private readonly hostedStores = new Map<string, { scope: string; store: WorkspaceContentStore }>();
  private readonly folderAnswers = createFolderCheck();
  private readonly migrateInTurn = createSerialQueue();
  private migration: NotesMigrationState = { imported: 0, pending: [], error: null };
  private hosted?: HostedSide;

  constructor(
    /** The data folder. */
    private readonly profile: string,
    private readonly projects: () => WorkspaceRecord[],
  ) {}

  /** Until then every store is local. */
  configureHosted(connections: HostedConnectionService, activeWorkspace: () => string | null): void {
    this.hosted = { connections, activeWorkspace };
  }

  /** The personal space first. */
  workspaces(): ContentWorkspace[] {
    const personal = {
      id: PERSONAL_CONTENT_WORKSPACE_ID,
      name: "Personal",
      path: join(this.profile, "personal"),
    };
    return [personal, ...this.projects().map(({ id, name, path, kind }) => ({ id, name, path, kind }))];
  }

  /** What belongs to a hosted workspace is seen only while that workspace is active, and nothing else beside it. */
  async visibleWorkspaces(): Promise<ContentWorkspace[]> {
    const workspaces = this.workspaces();
    const active = this.hosted?.activeWorkspace();
    if (active && (await this.isConnected(active))) {
      return workspaces.filter(({ id }) => isPersonal(id) || id === active);
    }
    const connected = await Promise.all(workspaces.map(({ id }) => !isPersonal(id) && this.isConnected(id)));
    return workspaces.filter((_workspace, index) => !connected[index]);
  }

  /** Opens no store, so that signing in works while one needs repair. */
  assertWorkspace(id: unknown): asserts id is string {
    this.workspaceOf(id);
  }

  /** The store in the workspace's folder, also when the workspace has a hosted one. */
  get(id: unknown): WorkspaceContentService {
    const workspace = this.workspaceOf(id);
    const { path } = workspace;
    if (isPersonal(workspace.id)) mkdirSync(path, { recursive: true, mode: 0o700 });
    const known = this.localStores.get(workspace.id);
    if (known?.path === path && !mustReopen(known.store)) return known.store;
    known?.store.close();
    this.localStores.delete(workspace.id);
    if (known?.path === path) this.replaced.add(workspace.id);
    const store = new WorkspaceContentService(workspace.id, path);
    this.localStores.set(workspace.id, { path, store });
    return store;
  }

  /**
   * The workspace's content. While the same store serves it, this answers the same object, by which callers tell after
   * a wait. `ofWorkspace` names the workspace whose account's personal space is meant, whichever "Personal" shows.
   */
  async store(id: unknown, ofWorkspace?: string): Promise<WorkspaceContentStore> {
    refuseUnless(isString(id), "invalid");
    if (!this.hosted) return this.get(id);
    if (!isPersonalSpace(id)) return this.storeOver(this.hosted, id, id);
    const shownOver = await this.personalConnectionId(this.hosted);
    const workspaceId = ofWorkspace ?? workspaceBeside(id);
    if (!workspaceId || isPersonal(workspaceId))
      return this.storeOver(this.hosted, PERSONAL_CONTENT_WORKSPACE_ID, shownOver);
    const over = await this.accountConnectionId(this.hosted, workspaceId);
    // Two accounts' spaces may be in use at the same time, and each has a store of its own.
    const storeId = over === shownOver ? PERSONAL_CONTENT_WORKSPACE_ID : personalSpaceOf(workspaceId);
    return this.storeOver(this.hosted, PERSONAL_CONTENT_WORKSPACE_ID, over, storeId);
  }

  /** `storeId` is what a hosted store goes by. */
  private async storeOver(
    { connections }: HostedSide,
    id: string,
    connectionId: string | null,
    storeId = id,
  ): Promise<WorkspaceContentStore> {
    if (connectionId === null) return this.get(id);
    // Taken before the wait: a store for a connection that is gone by then refuses every call.
    const generation = connections.generation(connectionId);
    const connection = await connections.descriptor(connectionId);
    if (await this.isBackInFolder(connectionId, connection)) return this.get(id);
    if (!connection) {
      const owner = this.workspaces().find((workspace) => workspace.id === connectionId);
      refuseUnless(owner?.kind !== "hosted", "access-removed");
      return this.get(id);
    }

    const binding = isPersonal(id) ? personalBinding(connection) : connection.binding;
    refuseUnless(binding, "access-removed");
    const scope = JSON.stringify([connectionId, binding, generation]);
    const known = this.hostedStores.get(storeId);
    if (known?.scope === scope) return known.store;
    const store = createHttpsContentStore(storeId, { id: connectionId, generation }, binding, connections);
    this.hostedStores.set(storeId, { scope, store });
    return store;
  }

  /**
   * Whether a workspace that was connected, and is signed out, shows again what its folder held all the time. What was
   * moved to the service stays there.
   */
  async showsOwnContentAgain(id: string): Promise<boolean> {
    return this.isBackInFolder(id, (await this.hosted?.connections.descriptor(id)) ?? null);
  }

  /** The pages and files of every visible workspace. */
  async contentLibrary(): Promise<ContentLibrary> {
    const workspaces = await this.visibleWorkspaces();
    return this.libraryOf(workspaces, (id) => this.store(id));
  }

  /** The same of every workspace, from its folder. Opens their stores, which are watched from then on. */
  library(): Promise<ContentLibrary> {
    return this.libraryOf(this.workspaces(), (id) => this.get(id));
  }

  /** Moves the notes of older versions into stores; the user may say where one of them goes. */
  async migrate(noteId?: unknown, destination?: unknown): Promise<ContentLibrary> {
    this.migration = await this.migrateInTurn(() =>
      migrateLegacyNotes({
        folder: this.profile,
        storeOf: async (id) => {
          await this.awaitFolder(this.workspaceOf(id));
          return this.get(id);
        },
        choice: { noteId, destination },
      }),
    );
    return this.library();
  }

  /** Makes a page from a template of this or another visible workspace. */
  async fromTemplateAsync(
    sourceId: unknown,
    pageId: unknown,
    revision: unknown,
    destination: unknown,
    operationId: unknown,
  ): Promise<{ workspaceId: string; pageId: string }> {
    refuseUnless(
      contentId(pageId) &&
        contentId(operationId) &&
        operationId.length <= MAX_OPERATION_ID_LENGTH &&
        typeof revision === "number" &&
        isString(destination),
      "invalid",
    );
    const visible = (await this.visibleWorkspaces()).map(({ id }) => id);
    refuseUnless(
      isString(sourceId) && [sourceId, destination].every((id) => visible.includes(id)),
      "access-removed",
    );
    await copyTemplate({
      source: await this.store(sourceId),
      pageId,
      revision,
      destination: await this.store(destination),
      operationId,
    });
    return { workspaceId: destination, pageId: operationId };
  }

  /** The regular look at every open store; `changed` gets the workspaces whose content changed or can't be read. */
  async tick(changed: (workspaceId: string) => void): Promise<void> {
    await Promise.all(
      Array.from(this.localStores, async ([id, { path, store }]) => {
        if (!this.workspaces().some((workspace) => workspace.id === id && workspace.path === path)) {
          store.close();
          this.localStores.delete(id);
        } else if ((await this.folderAnswers(path)) && this.hasChanged(id)) {
          changed(id);
        }
      }),
    );
  }

  close(): void {
    for (const { store } of this.localStores.values()) store.close();
    this.localStores.clear();
  }

  private workspaceOf(id: unknown): ContentWorkspace {
    refuseUnless(isString(id), "invalid");
    const workspace = this.workspaces().find((entry) => entry.id === id);
    refuseUnless(workspace, "missing");
    return workspace;
  }

  private hasChanged(id: string): boolean {
    try {
      const store = this.get(id);
      return this.replaced.delete(id) || store.tick();
    } catch {
      return true;
    }
  }

  /** A sign-in that can't be read, as with a locked keyring, is one nevertheless. */
  private async isConnected(id: string): Promise<boolean> {
    try {
      const connection = (await this.hosted?.connections.descriptor(id)) ?? null;
      return connection !== null && !(await this.isBackInFolder(id, connection));
    } catch {
      return true;
    }
  }

  private async isBackInFolder(id: string, connection: HostedConnection | null): Promise<boolean> {
    if (connection?.availability !== "disconnected") return false;
    const workspace = this.workspaces().find((entry) => entry.id === id);
    if (!workspace || !(await this.folderAnswers(workspace.path))) return false;
    try {
      const store = this.get(id);
      return hasOwnContent(readState(store)) && !store.migrationArchive();
    } catch {
      // A folder that is gone has nothing to show.
      return false;
    }
  }

  /** The connection over which "Personal" is reached. */
  private async personalConnectionId(hosted: HostedSide): Promise<string | null> {
    const workspaceId = hosted.activeWorkspace();
    const own = await hosted.connections.descriptor(PERSONAL_CONTENT_WORKSPACE_ID);
    if (!own || workspaceId === null) return own ? PERSONAL_CONTENT_WORKSPACE_ID : workspaceId;
    // A workspace whose sign-in can't be read is no reason to refuse the personal space.
    const lender = await this.accountOf(hosted, workspaceId).catch(() => null);
    return personalConnection(own, lender) === own ? PERSONAL_CONTENT_WORKSPACE_ID : workspaceId;
  }

  /** The one over which the personal space of the workspace's account is reached. */
  private async accountConnectionId(hosted: HostedSide, workspaceId: string): Promise<string> {
    const own = await hosted.connections.descriptor(PERSONAL_CONTENT_WORKSPACE_ID);
    const workspace = await this.accountOf(hosted, workspaceId);
    const leads = own && (!workspace || isSameAccount(own.binding, workspace.binding));
    return leads ? PERSONAL_CONTENT_WORKSPACE_ID : workspaceId;
  }

  /** The workspace's connection. A folder that shows its own pages again has left the account. */
  private async accountOf(
    { connections }: HostedSide,
    workspaceId: string,
  ): Promise<HostedConnection | null> {
    const connection = await connections.descriptor(workspaceId);
    return (await this.isBackInFolder(workspaceId, connection)) ? null : connection;
  }

  private async libraryOf(
    workspaces: ContentWorkspace[],
    storeOf: (id: string) => WorkspaceContentStore | Promise<WorkspaceContentStore>,
  ): Promise<ContentLibrary> {
    const entries = workspaces.map(async (workspace): Promise<LibraryEntry> => {
      const { id, name } = workspace;
      const entry = { id, name, personal: isPersonal(id) };
      try {
        await this.awaitFolder(workspace);
        const snapshot = await lookAt(await storeOf(id));
        refuseUnless(!snapshot.isDatabaseLost, "database-lost");
        refuseUnless(!snapshot.isDatabaseDamaged, "database-damaged");
        const { contentWorkspaceId, initialized, pages, items } = snapshot;
        const status = initialized ? "ready" : "uninitialized";
        return { ...entry, contentWorkspaceId, status, pages: pages.map(summaryOf), files: items };
      } catch (error) {
        const code = contentErrorCode(error);
        return {
          ...entry,
          contentWorkspaceId: null,
          status: "unavailable",
          error: code,
          pages: [],
          files: [],
        };
      }
    });
    return { workspaces: await Promise.all(entries), migration: this.migration };
  }

  private async awaitFolder({ path }: ContentWorkspace): Promise<void> {
    refuseUnless(await this.folderAnswers(path), "storage");
  }
}

const personalBinding = ({ binding, personal }: HostedConnection): HostedBinding | undefined =>
  binding.visibility === "personal" ? binding : personal;

function summaryOf({ body, document, blocks, ...page }: ContentPage): PageSummary {
  return page;
}
