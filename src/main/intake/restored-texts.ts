import type { WorkspaceContentStore } from "@main/content/store/content-store";
import { lookAt } from "@main/content/store/look-at";
import { appLog } from "@main/log/app-log";
import { extensionOf, INTAKE_EXTENSIONS } from "@shared/intake/file-intake";
import { readyFile } from "./documents";
import { type IntakeServices, openIntake } from "./intake-services";
import type { AskStore } from "./store/store-client";

const warn = (error: unknown) => appLog.warn("intake", "A backup's files could not be read", error);

/**
 * A local store leaves the words of its files to intake, which knows a workspace by its folder. Out of a backup, or in a folder
 * with another name, the files come without them: they are read anew.
 */
export function createRestoredTexts(services: IntakeServices) {
  const { registry, readDocument, changed } = services;
  const closing = new AbortController();
  /** The workspaces whose files are being read. */
  const reading = new Set<string>();
  /** Those whose files were looked over since the start. */
  const known = new Set<string>();

  /** Whether there are any to be read. */
  async function noteFiles(workspaceId: string): Promise<boolean> {
    const store = await registry.store(workspaceId);
    if (store.hosted) return false;
    const { ask } = await openIntake(services, workspaceId);
    const { items } = await lookAt(store);
    const readable = items.filter(({ path }) => INTAKE_EXTENSIONS.includes(extensionOf(path)));
    await ask("noteUnread", readable);
    known.add(workspaceId);
    return readable.length > 0;
  }

  /** Whether it can be found by its words now. */
  async function readFile(ask: AskStore, store: WorkspaceContentStore, unread: string): Promise<boolean> {
    const file = await readyFile(store, unread);
    if (!file) return false;
    const { id, path, name, category } = file;
    const { contentBase64, digest } = await store.original(id);
    const bytes = Buffer.from(contentBase64, "base64");
    const document = await readDocument(path, bytes, closing.signal).catch(() => null);
    if (closing.signal.aborted) return false;
    await ask("keepText", { id, digest, text: document?.text ?? "", name, category });
    return true;
  }

  async function readFiles(workspaceId: string): Promise<void> {
    if (!known.has(workspaceId)) await noteFiles(workspaceId);
    const { ask } = await openIntake(services, workspaceId);
    let hasRead = false;
    for (const id of await ask("unreadIds")) {
      // The workspace may be removed meanwhile.
      const store = await registry.store(workspaceId);
      if (store.hosted || closing.signal.aborted) return;
      if (await readFile(ask, store, id).catch(warn)) hasRead = true;
    }
    if (hasRead) changed(workspaceId, false);
  }

  /** One file after another. What a quit leaves is read as soon as somebody looks for files. */
  async function readRest(workspaceId: string): Promise<void> {
    if (reading.has(workspaceId)) return;
    reading.add(workspaceId);
    await readFiles(workspaceId).catch(warn);
    reading.delete(workspaceId);
  }

  return {
    readRest,
    async restored(workspaceId: string): Promise<void> {
      if (await noteFiles(workspaceId).catch(warn)) void readRest(workspaceId);
    },
    close: () => closing.abort(),
  };
}
