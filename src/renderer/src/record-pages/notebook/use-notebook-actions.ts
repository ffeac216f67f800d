import { contentReply } from "@renderer/pages/content-reply";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import type { TextKey } from "@shared/i18n/translate";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { createDocument, type NewDocument } from "./create-document";

/** What can be added to a notebook, one thing at a time. */
export function useNotebookActions(
  snapshot: ContentSnapshot,
  root: ContentPage,
  onCreated: (pageId: string, document: NewDocument) => void,
) {
  const { t } = useTranslation();
  const { workspaceId } = snapshot;
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<TextKey | null>(null);
  // Two clicks can come before the first one has been drawn.
  const running = useRef(false);

  async function alone(action: () => Promise<void>): Promise<void> {
    if (running.current) return;
    running.current = true;
    setBusy(true);
    await action();
    running.current = false;
    setBusy(false);
  }

  async function onFile(ask: () => Promise<IpcResult<unknown>>): Promise<void> {
    const reply = await contentReply(ask);
    if (!reply.ok) setError("workspaceHub.notesError");
  }

  return {
    busy,
    error,
    create: (document: NewDocument) =>
      alone(async () => {
        setError(null);
        const created = await createDocument(snapshot, root, document, t);
        if ("error" in created) setError(created.error);
        else onCreated(created.pageId, document);
      }),
    /** The user chooses it. */
    addFile: (pageId: string) => alone(() => onFile(() => oruDesktop.content.import(workspaceId, pageId))),
    /** Also while something is being added. */
    openFile: (id: string) => onFile(() => oruDesktop.content.open(workspaceId, id)),
  };
}
