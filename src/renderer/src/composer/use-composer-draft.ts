import { savedFile } from "@renderer/files/saved-file";
import { useAppStore } from "@renderer/store/app-store";
import { EMPTY_COMPOSER_DRAFT, joinDrafts } from "@renderer/store/chat/composer-drafts";
import { requestComposerFocus } from "@renderer/store/interface/composer-focus";
import { useEffect, useLayoutEffect } from "react";
import { renewAttachment, useAttachments } from "./attachments/attachment-store";
import type { PromptRecall } from "./prompt-recall";
import { caretFromEnd, insertText, showText, type TextBoxRef } from "./text-box";

const store = useAppStore.getState;

const SAVE_DELAY_MS = 500;

/** Where the caret stood in the composer that went last: the first message moves it while the user may be typing. */
let lastCaret = { workspaceId: "", fromEnd: 0 };

/** What has come back into each composer. As long as it stands there unchanged, what comes back later goes behind it. */
const cameBack = new Map<string, string>();

/** Where in the composer's text the next message goes that comes back. */
function placeOfReturned(workspaceId: string, text: string): number {
  const earlier = cameBack.get(workspaceId);
  return earlier && `${text}\n\n`.startsWith(`${earlier}\n\n`) ? earlier.length : 0;
}

/** Loads the workspace's draft, saves it as the user types and when the composer goes, and takes back a prompt that could not be sent. */
export function useComposerDraft(workspaceId: string, textBox: TextBoxRef, recall: PromptRecall): void {
  // A layout effect, so that the composer that leaves has saved before the one that comes loads.
  useLayoutEffect(() => {
    const box = textBox.current;
    if (!box) return;
    const { text, attachments } = store().composerDrafts[workspaceId] ?? EMPTY_COMPOSER_DRAFT;
    showText(box, text, lastCaret.workspaceId === workspaceId ? lastCaret.fromEnd : 0);
    useAttachments.setState({ attachments, error: null });
    const save = () => store().saveComposerDraft(workspaceId, heldDraft(box, recall));
    let timer: ReturnType<typeof setTimeout> | undefined;
    function saveSoon() {
      timer ??= setTimeout(() => {
        timer = undefined;
        save();
      }, SAVE_DELAY_MS);
    }
    box.addEventListener("input", saveSoon);
    // The user turns to something else, which may ask about the draft.
    box.addEventListener("change", save);
    const unsubscribe = useAttachments.subscribe((now, before) => {
      if (now.attachments !== before.attachments) saveSoon();
    });
    const stopRenewing = savedFile.on(renewAttachment);
    window.addEventListener("pagehide", save);
    return () => {
      stopRenewing();
      clearTimeout(timer);
      unsubscribe();
      box.removeEventListener("input", saveSoon);
      box.removeEventListener("change", save);
      window.removeEventListener("pagehide", save);
      lastCaret = { workspaceId, fromEnd: caretFromEnd(box) };
      save();
    };
  }, [workspaceId, textBox, recall]);

  const hasReturned = useAppStore((state) => workspaceId in state.returnedDrafts);
  useEffect(() => {
    const box = textBox.current;
    const returned = box && hasReturned && store().takeReturnedDraft(workspaceId);
    if (!returned) return;
    const { text, attachments } = heldDraft(box, recall);
    const place = placeOfReturned(workspaceId, text);
    const front = joinDrafts({ text: text.slice(0, place), attachments: [] }, returned);
    cameBack.set(workspaceId, front.text);
    // What came back stands in front of what is being typed.
    const draft = joinDrafts(front, { text: text.slice(place).replace(/^\n\n/, ""), attachments });
    recall.end();
    const caret = box.selectionEnd;
    showText(box, draft.text, caret < place ? draft.text.length - caret : caretFromEnd(box));
    useAttachments.setState({ attachments: draft.attachments });
    store().saveComposerDraft(workspaceId, draft);
  }, [hasReturned, workspaceId, textBox, recall]);
}

function heldDraft(box: HTMLTextAreaElement, recall: PromptRecall) {
  return { text: recall.draftText(box.value), attachments: useAttachments.getState().attachments };
}

/** Puts in the text that the palette, a saved prompt or an example hands over. */
export function usePendingInsert(textBox: TextBoxRef): void {
  const waiting = useAppStore((state) => (state.currentView === "chat" ? state.pendingInsert : null));
  useEffect(() => {
    const box = textBox.current;
    if (!box || !waiting || store().pendingInsert !== waiting) return;
    store().clearPendingInsert();
    // After the dialog that sent the text has given the focus back to whatever had it before.
    queueMicrotask(() => {
      if (waiting.replace) insertText(box, waiting.text, 0, box.value.length);
      else insertText(box, waiting.text);
      requestComposerFocus();
    });
  }, [waiting, textBox]);
}
