import { isImeComposing } from "@renderer/kit/ime-composing";
import { noteSent } from "@renderer/kit/use-unasked-cover";
import { useAppStore } from "@renderer/store/app-store";
import { EMPTY_COMPOSER_DRAFT } from "@renderer/store/chat/kept-drafts";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { useAttachments } from "./attachments/attachment-store";
import { composePrompt } from "./compose-prompt";
import { useCompletions } from "./popups/use-completions";
import { PromptRecall } from "./prompt-recall";
import { insertText, isOwnInput, showText } from "./text-box";
import { useDictatedText } from "./use-dictated-text";
import { useDraft, usePendingInsert } from "./use-draft";
import { useFocusHandover } from "./use-focus-handover";
import { useStrayLetters } from "./use-stray-letters";

const store = useAppStore.getState;

/** The behaviour of one workspace's composer. */
export function useComposer(workspaceId: string) {
  const textBox = useRef<HTMLTextAreaElement>(null);
  const [recall] = useState(() => new PromptRecall());
  const dictation = useDictatedText(workspaceId, textBox, recall);
  const completions = useCompletions(textBox, reset);
  useDraft(workspaceId, textBox, recall);
  usePendingInsert(textBox);
  useFocusHandover(textBox);
  useStrayLetters(textBox);

  /** What the user asked for while spoken words were still on their way into the text. */
  const onceHeard = useRef<(() => void) | null>(null);
  const { phase, error } = dictation;
  useEffect(() => {
    const action = onceHeard.current;
    if (phase !== "idle") return;
    onceHeard.current = null;
    // Without the words the text is not what the user meant to send.
    if (error === null) action?.();
  }, [phase, error]);

  function whenHeard(action: () => void) {
    if (phase === "transcribing") onceHeard.current = action;
    else action();
  }

  const typedText = () => textBox.current?.value.trim() ?? "";

  function reset() {
    noteSent();
    dictation.cancel();
    recall.end();
    completions.close();
    if (textBox.current) showText(textBox.current, "");
    store().saveComposerDraft(workspaceId, {
      ...EMPTY_COMPOSER_DRAFT,
      attachments: useAttachments.getState().attachments,
    });
  }

  function send() {
    const text = typedText();
    const { attachments, pendingReads } = useAttachments.getState();
    if (!text || pendingReads > 0) return;
    store().recordPrompt(text);
    // Emptied before sending: the first prompt moves the composer, which saves what it holds as the draft.
    useAttachments.setState({ attachments: [] });
    reset();
    const { prompt, options } = composePrompt({ text, attachments });
    void store().sendPrompt(prompt, options);
  }

  const handleSend = () => whenHeard(send);

  function plan() {
    const text = typedText();
    if (!store().runCouncil(text)) return;
    store().recordPrompt(text);
    reset();
  }

  const planWithCouncil = () => whenHeard(plan);

  function recallPrompt(event: KeyboardEvent<HTMLTextAreaElement>) {
    const { promptHistory, commandPaletteOpen } = store();
    if (event.shiftKey || event.altKey || event.ctrlKey || event.metaKey || commandPaletteOpen) return;
    const box = event.currentTarget;
    const text =
      event.key === "ArrowUp" ? recall.older(box, promptHistory) : recall.newer(box, promptHistory);
    if (text === null) return;
    event.preventDefault();
    completions.close();
    // Whoever goes on writing in a recalled prompt can undo their way back to what it displaced.
    insertText(box, text, 0, box.value.length);
  }

  function onKeyDown(event: KeyboardEvent<HTMLTextAreaElement>) {
    if (isImeComposing(event)) return;
    const sends = event.key === "Enter" && !event.shiftKey;
    const waitsForFiles = sends && useAttachments.getState().pendingReads > 0;
    if (waitsForFiles || completions.handleKey(event.key)) {
      event.preventDefault();
      event.stopPropagation();
    } else if (sends) {
      event.preventDefault();
      handleSend();
    } else if (event.ctrlKey && !event.shiftKey && event.key === "p") {
      event.preventDefault();
      void store().cycleModel();
    } else if (event.key === "ArrowUp" || event.key === "ArrowDown") {
      recallPrompt(event);
    }
  }

  function onInput() {
    if (isOwnInput()) return;
    onceHeard.current = null;
    recall.end();
    completions.followText();
  }

  return { textBox, dictation, completions, handleSend, planWithCouncil, onKeyDown, onInput };
}

export type Composer = ReturnType<typeof useComposer>;
