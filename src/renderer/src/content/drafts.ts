import { readLocal } from "@renderer/util/local-storage";
import { keepText } from "@renderer/util/unsaved-text";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { isObject } from "@shared/util/guards";
import { useState } from "react";
import { create } from "zustand";

/** A page as the user last edited it. Its revision is that of the saved page that the edits started from. */
export interface PageDraft extends ContentPage {
  /** The title in drafts of older versions. */
  name?: string;
}

interface HeldDraft {
  draft: PageDraft | null;
  /** This device refused the change, so only this window has it. */
  draftFailed: boolean;
}

/** The drafts written since the window opened, by key. They outlive their page's view, and a storage that refuses. */
const useHeldDrafts = create<Record<string, HeldDraft>>(() => ({}));

/** Of one page in one store, and on a hosted store of one account. */
export function draftKey(
  { workspaceId, contentWorkspaceId, hosted }: ContentSnapshot,
  pageId: string,
): string {
  const scope = hosted ? JSON.stringify(hosted) : workspaceId;
  return `content-draft:${scope}:${contentWorkspaceId}:${pageId}`;
}

export function readDraft(key: string): PageDraft | null {
  const held = useHeldDrafts.getState()[key];
  if (held) return held.draft;
  try {
    const stored: unknown = JSON.parse(readLocal(key) ?? "null");
    return isObject(stored) ? (stored as unknown as PageDraft) : null;
  } catch {
    return null;
  }
}

export function writeDraft(key: string, draft: PageDraft | null): void {
  const isKept = keepText(key, draft && JSON.stringify(draft), (nowKept) => {
    const held = useHeldDrafts.getState()[key];
    if (held?.draft === draft && held.draftFailed === nowKept)
      useHeldDrafts.setState({ [key]: { draft, draftFailed: !nowKept } });
  });
  useHeldDrafts.setState({ [key]: { draft, draftFailed: !isKept } });
}

/** A page's unsaved edits. With `requireResume`, those found at first are only offered until the user resumes them. */
export function useDraft(key: string, requireResume = false) {
  const [resumed, setResumed] = useState(!requireResume);
  const [found] = useState(() => readDraft(key));
  const { draft, draftFailed } = useHeldDrafts((drafts) => drafts[key]) ?? {
    draft: found,
    draftFailed: false,
  };
  return {
    draft: resumed ? draft : null,
    setDraft(value: PageDraft | null) {
      setResumed(true);
      writeDraft(key, value);
    },
    draftFailed,
    pendingDraft: !resumed && draft !== null,
    resumeDraft: () => setResumed(true),
  };
}
