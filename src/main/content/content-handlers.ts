import { isDeepStrictEqual } from "node:util";
import { answering, refusal } from "@main/ipc/answer";
import type { IpcContext } from "@main/ipc/context";
import { type ContentCommand, validContentCommand } from "@shared/content/content-command";
import { contentId } from "@shared/content/content-id";
import { errorCode } from "@shared/util/errors";
import { isObject } from "@shared/util/guards";
import {
  contentErrorCode,
  OutgrownFileError,
  refuseUnless,
  StoreFullError,
  WorkspaceContentError,
} from "./content-error";
import { backUpToFile, importFile, importPage, openOriginal, restoreFromFile } from "./picked-content";
import type { WorkspaceContentRegistry } from "./registry/workspace-content-registry";
import { sentSnapshot } from "./sent-snapshot";
import type { WorkspaceContentStore } from "./store/content-store";

interface ContentHandlerServices {
  registry: WorkspaceContentRegistry;
  /** The workspace has another store now: its record connection is void, and nothing has read its files. */
  restored(workspaceId: string): Promise<void>;
}

const answer = answering(refusal(WorkspaceContentError), "storage");

function asItemId(value: unknown): string {
  refuseUnless(contentId(value));
  return value;
}

const asItemIdOrNull = (value: unknown) => (value === null ? null : asItemId(value));

/** The pages and files of every workspace: reading, changing, and what the user picks in a dialog. */
export function registerContentHandlers(context: IpcContext, services: ContentHandlerServices): void {
  registerLibraryHandlers(context, services);
  registerStoreHandlers(context, services);
}

function registerLibraryHandlers({ handle, broadcast }: IpcContext, { registry }: ContentHandlerServices) {
  async function tellingAll<Value>(work: () => Value | Promise<Value>): Promise<Value> {
    const value = await work();
    broadcast("content:changed", "");
    return value;
  }

  handle("content:library", () => answer(() => registry.contentLibrary()));
  handle("content:migrate", (noteId, destination) =>
    answer(() => tellingAll(() => registry.migrate(noteId, destination))),
  );
  handle("content:from-template", (sourceId, pageId, revision, destination, operationId) =>
    answer(() =>
      tellingAll(() => registry.fromTemplateAsync(sourceId, pageId, revision, destination, operationId)),
    ),
  );
  handle("content:save-local-page", (id, command) =>
    answer(() => {
      refuseUnless(validContentCommand(command) && command.type === "save-page");
      registry.get(id).command(command);
      return null;
    }),
  );
}

function registerStoreHandlers(context: IpcContext, services: ContentHandlerServices) {
  const { handle, broadcast, shell } = context;
  const { registry } = services;

  /** `work` gets the workspace's store, which only the registry hands out. */
  const onStore = <Value>(id: unknown, work: (store: WorkspaceContentStore) => Value | Promise<Value>) =>
    answer(async () => {
      try {
        return await work(await registry.store(id));
      } catch (error) {
        if (error instanceof StoreFullError) throw new WorkspaceContentError("full");
        if (error instanceof OutgrownFileError) throw new WorkspaceContentError(`outgrown:${error.path}`);
        // Its pages are to show what the user can do about it.
        if (contentErrorCode(error) === "database-damaged") broadcast("content:changed", "");
        // SQLite has several codes for it, which begin alike.
        throw errorCode(error)?.startsWith("SQLITE_BUSY") ? new WorkspaceContentError("busy") : error;
      }
    });

  /**
   * The store that the page last saw under each id. The personal space is another one in another account, and what was
   * changed on a page of the one before must not be saved to it.
   */
  const seenRoots = new Map<string, string>();
  function ensureSeen({ workspaceId, root }: WorkspaceContentStore): void {
    if ((seenRoots.get(workspaceId) ?? root) !== root) throw new WorkspaceContentError("conflict");
  }

  const changing = <Value>(id: unknown, work: (store: WorkspaceContentStore) => Value | Promise<Value>) =>
    onStore(id, async (store) => {
      const value = await work(store);
      broadcast("content:changed", store.workspaceId);
      return value;
    });

  handle("content:get", (id, held) =>
    onStore(id, async (store) => {
      const snapshot = await store.snapshot();
      seenRoots.set(store.workspaceId, store.root);
      return sentSnapshot(snapshot, held);
    }),
  );
  handle("content:command", (id, command, held) =>
    onStore(id, async (store) => {
      if (isMadeOnRevision(command)) ensureSeen(store);
      // The page asks for the notebook whenever it shows a trip; most of the time it stands already.
      const isQuietWhenDone = isNotebookCommand(command);
      const before = isQuietWhenDone && (await store.snapshot());
      // Every store checks its commands itself.
      const snapshot = await store.command(command as ContentCommand);
      if (!isDeepStrictEqual(snapshot, before)) broadcast("content:changed", store.workspaceId);
      return sentSnapshot(snapshot, held);
    }),
  );
  handle("content:read", (id, itemId, revision) =>
    onStore(id, (store) => {
      refuseUnless(revision === undefined || typeof revision === "number");
      return store.read(asItemId(itemId), revision);
    }),
  );
  handle("content:history", (id, itemId) => onStore(id, (store) => store.history(asItemId(itemId))));
  handle("content:open", (id, itemId) =>
    onStore(id, async (store) => {
      await openOriginal(shell, registry, store, asItemId(itemId));
      return null;
    }),
  );
  handle("content:import", (id, subjectId, held) =>
    changing(id, async (store) => {
      if (subjectId !== null) ensureSeen(store);
      return sentSnapshot(await importFile(shell, registry, store, asItemIdOrNull(subjectId)), held);
    }),
  );
  handle("content:import-page", (id, parentId, held) =>
    changing(id, async (store) => {
      if (parentId !== null) ensureSeen(store);
      return sentSnapshot(await importPage(shell, registry, store, asItemIdOrNull(parentId)), held);
    }),
  );
  handle("content:backup", (id) => onStore(id, (store) => backUpToFile(shell, registry, store)));
  handle("content:restore", (id, held) =>
    changing(id, async (store) => {
      if (await restoreFromFile(shell, registry, store)) await services.restored(store.workspaceId);
      return sentSnapshot(await store.snapshot(), held);
    }),
  );
}

const isNotebookCommand = (command: unknown) => isObject(command) && command.type === "prepare-trip-notebook";

/** The command changes something that the page has seen, other than one that only adds. */
const isMadeOnRevision = (command: unknown) =>
  isObject(command) && ("expectedRevision" in command || "expectedPages" in command);
