import type { WorkspaceContentStore } from "@main/content/store/content-store";
import { lookAt } from "@main/content/store/look-at";
import { appLog } from "@main/log/app-log";
import { extensionOf, INTAKE_EXTENSIONS } from "@shared/intake/file-intake";
import { readyFile } from "./documents";
import { type IntakeServices, openIntake } from "./intake-services";
import type { AskStore } from "./store/store-client";

const warn = (error: unknown) => appLog.warn("intake", "A backup's files could not be read", error);

/** A backup has the files of a workspace without their words, which a local store leaves to intake: they are read anew. */
export function createRestoredTexts(services: IntakeServices) {
  const { registry, readDocument } = services;
  const closing = new AbortController();
  /** The workspaces whose files are being read. */
  const reading = new Set<string>();

  /** Whether there are any to be read. */
  async function noteFiles(workspaceId: string): Promise<boolean> {
    const { ask } = await openIntake(services, workspaceId);
    const { items } = await lookAt(await registry.store(workspaceId));
    const readable = items.filter(({ path }) => INTAKE_EXTENSIONS.includes(extensionOf(path)));
    await ask("noteUnread", readable);
    return readable.length > 0;
  }

  async function readFile(ask: AskStore, store: WorkspaceContentStore, unread: string): Promise<void> {
    const file = await readyFile(store, unread);
    if (!file) return;
    const { id, path, name, category } = file;
    const { contentBase64, digest } = await store.original(id);
    const bytes = Buffer.from(contentBase64, "base64");
    const document = await readDocument(path, bytes, closing.signal).catch(() => null);
    if (!closing.signal.aborted)
      await ask("keepText", { id, digest, text: document?.text ?? "", name, category });
  }

  async function readFiles(workspaceId: string): Promise<void> {
    const { ask } = await openIntake(services, workspaceId);
    for (const id of await ask("unreadIds")) {
      // The workspace may be removed meanwhile.
      const store = await registry.store(workspaceId);
      if (store.hosted || closing.signal.aborted) return;
      await readFile(ask, store, id).catch(warn);
    }
  }

  /** One file after another. What a quit leaves is read as soon as somebody searches. */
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
