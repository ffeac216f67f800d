import { parseJson } from "@shared/util/json";
import { useMemo } from "react";
import { create } from "zustand";
import { useShallow } from "zustand/react/shallow";
import { localKeys, readLocal } from "./local-storage";
import { keepText } from "./unsaved-text";

interface HeldDraft<Draft> {
  draft: Draft | null;
  /** This device refused the change, so only this window has it. */
  draftFailed: boolean;
}

/** What is kept under a key, as `read` judges it: another version may have written it. */
export const readKept = <Value>(key: string, read: (kept: unknown) => Value | null): Value | null =>
  read(parseJson(readLocal(key) ?? ""));

/**
 * What the user edits and has not saved yet, by key. It outlives its view, the window and the browser's death. What
 * `isTyped` denies is held, but not kept: nothing would be lost with it.
 */
export function keptDrafts<Draft>(
  read: (kept: unknown) => Draft | null,
  isTyped: (draft: Draft) => boolean = () => true,
) {
  /** Those written since the window opened, which also outlive a storage that refuses. */
  const useHeld = create<Record<string, HeldDraft<Draft>>>(() => ({}));

  function readDraft(key: string): Draft | null {
    const held = useHeld.getState()[key];
    return held ? held.draft : readKept(key, read);
  }

  /** Null forgets it. */
  function writeDraft(key: string, draft: Draft | null): void {
    const text = draft && isTyped(draft) ? JSON.stringify(draft) : null;
    const isKept = keepText(key, text, (nowKept) => {
      const held = useHeld.getState()[key];
      if (held?.draft === draft && held.draftFailed === nowKept)
        useHeld.setState({ [key]: { draft, draftFailed: !nowKept } });
    });
    useHeld.setState({ [key]: { draft, draftFailed: !isKept } });
  }

  function useDraft(key: string): HeldDraft<Draft> {
    const found = useMemo(() => readDraft(key), [key]);
    return useHeld((drafts) => drafts[key]) ?? { draft: found, draftFailed: false };
  }

  /** All whose keys begin like this, by their keys. */
  function useDrafts(beginning: string): [key: string, draft: Draft][] {
    const keys = new Set([...localKeys(), ...Object.keys(useHeld())]);
    return [...keys].flatMap((key) => {
      const draft = key.startsWith(beginning) ? readDraft(key) : null;
      return draft ? [[key, draft]] : [];
    });
  }

  /** The keys alone of all that begin like this, since drafts may be long. */
  const useKeys = (beginning: string): string[] =>
    useHeld(
      useShallow((held) =>
        [...new Set([...localKeys(), ...Object.keys(held)])].filter(
          (key) => key.startsWith(beginning) && held[key]?.draft !== null,
        ),
      ),
    );

  return { readDraft, writeDraft, useDraft, useDrafts, useKeys };
}
