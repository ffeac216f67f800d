import { isImeComposing } from "@renderer/kit/ime-composing";
import { noteSent } from "@renderer/kit/use-unasked-cover";
import { useAppStore } from "@renderer/store/app-store";
import { EMPTY_COMPOSER_DRAFT } from "@renderer/store/chat/composer-drafts";
import type { ComposerDraft } from "@shared/engine/sent-message";
import { keyName } from "@shared/shell/browser-keys";
import { type KeyboardEvent, useRef, useState } from "react";
import { useAttachments } from "./attachments/attachment-store";
import { composePrompt } from "./compose-prompt";
import { useCompletions } from "./popups/use-completions";
import { PromptRecall } from "./prompt-recall";
import { insertText, isOwnInput, showText } from "./text-box";
import { useComposerDraft, usePendingInsert } from "./use-composer-draft";
import { useDictatedText } from "./use-dictated-text";
import { useFocusHandover } from "./use-focus-handover";
import { useStrayLetters } from "./use-stray-letters";

const store = useAppStore.getState;

/** The behaviour of one workspace's composer. */
export function useComposer(workspaceId: string) {
  const textBox = useRef<HTMLTextAreaElement>(null);
  const [recall] = useState(() => new PromptRecall());
  const dictation = useDictatedText(workspaceId, textBox, recall);
  const completions = useCompletions(textBox, reset, handleSend);
  useComposerDraft(workspaceId, textBox, recall);
  usePendingInsert(textBox);
  useFocusHandover(textBox);
  useStrayLetters(textBox);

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

  const awaitsWords = () => dictation.phase !== "idle" && !dictation.isSilent();

  function handleSend() {
    const text = typedText();
    const { attachments, pendingReads } = useAttachments.getState();
    if (pendingReads > 0) return;
    if (awaitsWords()) return void sendOnceHeard(attachments);
    if (!text) return;
    store().recordPrompt(text);
    // Emptied before sending: the first prompt moves the composer, which saves what it holds as the draft.
    useAttachments.setState({ attachments: [] });
    reset();
    const { prompt, options } = composePrompt({ text, attachments });
    void store().sendPrompt(prompt, options);
  }

  /** Where the user goes meanwhile, and what they write there, is not what the message is about. */
  async function sendOnceHeard(attachments: ComposerDraft["attachments"]) {
    const { value = "", selectionStart = 0, selectionEnd = 0 } = textBox.current ?? {};
    const spoken = { value, selectionStart, selectionEnd };
    const message = store().holdPrompt({ text: value, attachments });
    const heard = dictation.hearOut(spoken);
    useAttachments.setState({ attachments: [] });
    reset();
    const isWhole = await heard;
    const draft = { text: spoken.value.trim(), attachments };
    if (!isWhole || !draft.text) return message.giveBack(draft);
    const { prompt, options } = composePrompt(draft);
    message.send(prompt, options);
  }

  async function planWithCouncil() {
    const { activeSessionRuntimeId } = store();
    if (awaitsWords() && !(await dictation.end())) return;
    if (store().activeSessionRuntimeId !== activeSessionRuntimeId) return;
    const text = typedText();
    if (!store().runCouncil(text)) return;
    store().recordPrompt(text);
    reset();
  }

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
    if (waitsForFiles || completions.handleKey(event)) {
      event.preventDefault();
      event.stopPropagation();
    } else if (sends) {
      event.preventDefault();
      handleSend();
    } else if (event.ctrlKey && !event.shiftKey && keyName(event) === "P") {
      event.preventDefault();
      void store().cycleModel();
    } else if (event.key === "ArrowUp" || event.key === "ArrowDown") {
      recallPrompt(event);
    }
  }

  function onInput() {
    if (isOwnInput()) return;
    recall.end();
    completions.followText();
  }

  return { textBox, dictation, completions, handleSend, planWithCouncil, onKeyDown, onInput };
}

export type Composer = ReturnType<typeof useComposer>;
