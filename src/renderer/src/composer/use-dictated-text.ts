import { useAppStore } from "@renderer/store/app-store";
import { EMPTY_COMPOSER_DRAFT } from "@renderer/store/chat/composer-drafts";
import { useVoiceDictation, type VoiceDictation } from "@renderer/voice/use-voice-dictation";
import { useEffect, useEffectEvent, useLayoutEffect, useRef } from "react";
import type { PromptRecall } from "./prompt-recall";
import { addWords, type Field, followUser, spokenFrom } from "./spoken-words";
import { insertText, type TextBoxRef } from "./text-box";
import { takesLetters } from "./use-stray-letters";

/** By workspace: the last words may arrive when their composer has given way to another of its workspace, or to none. */
const boxes = new Map<string, HTMLTextAreaElement>();

/** Whoever types elsewhere by the time the words come goes on there. */
function isTypingElsewhere(box: HTMLTextAreaElement): boolean {
  const { activeElement } = document;
  return activeElement !== null && activeElement !== box && takesLetters(activeElement);
}

interface DictatedText extends VoiceDictation {
  /**
   * Ends a dictation for a text that leaves the box now: its last words go there, and not into the box any more. False
   * when some are lost. The text is whole by then.
   */
  hearOut(text: Field): Promise<boolean>;
}

/** Dictation into the text box, from the place where the caret stood when it began. */
export function useDictatedText(
  workspaceId: string,
  textBox: TextBoxRef,
  recall: PromptRecall,
): DictatedText {
  const known = useRef(spokenFrom(0, ""));
  const leaving = useRef<Field>(null);
  useLayoutEffect(() => {
    const box = textBox.current;
    if (!box) return;
    boxes.set(workspaceId, box);
    return () => {
      if (boxes.get(workspaceId) === box) boxes.delete(workspaceId);
    };
  }, [workspaceId, textBox]);

  function follow(field: Field) {
    known.current = followUser(known.current, field, dictation.owesWords());
  }

  function fitIn(transcript: string, field: Field) {
    // A recalled prompt or a long insert changes the text without an input event.
    follow(field);
    const added = addWords(known.current, transcript, field);
    known.current = added.known;
    return added;
  }

  function placeInDraft(transcript: string) {
    const { composerDrafts, saveComposerDraft } = useAppStore.getState();
    const draft = composerDrafts[workspaceId] ?? EMPTY_COMPOSER_DRAFT;
    const end = draft.text.length;
    const { field } = fitIn(transcript, { value: draft.text, selectionStart: end, selectionEnd: end });
    saveComposerDraft(workspaceId, { ...draft, text: field.value });
  }

  function hear(transcript: string) {
    if (leaving.current) {
      leaving.current.value = fitIn(transcript, leaving.current).field.value;
      return;
    }
    const box = boxes.get(workspaceId);
    if (!box) return placeInDraft(transcript);
    const staysAway = isTypingElsewhere(box);
    const { place, text, field } = fitIn(transcript, box);
    if (text && staysAway) {
      box.setRangeText(text, place, place);
      // As when the field is left: the draft is saved.
      box.dispatchEvent(new Event("change"));
    } else if (text) insertText(box, text, place, place);
    box.setSelectionRange(field.selectionStart, field.selectionEnd);
    if (!staysAway) box.focus();
    recall.end();
  }

  const dictation = useVoiceDictation({
    onStart() {
      const { value = "", selectionStart = 0 } = textBox.current ?? {};
      known.current = spokenFrom(selectionStart, value);
    },
    onInterim: hear,
    onFinal: hear,
  });

  const active = dictation.phase !== "idle";
  const onInput = useEffectEvent(follow);
  useEffect(() => {
    const box = textBox.current;
    if (!box || !active) return;
    const listener = () => leaving.current || onInput(box);
    box.addEventListener("input", listener);
    return () => box.removeEventListener("input", listener);
  }, [active, textBox]);

  return {
    ...dictation,
    cancel: () => leaving.current || dictation.cancel(),
    async hearOut(text) {
      leaving.current ??= text;
      const isWhole = await dictation.end();
      leaving.current = null;
      return isWhole;
    },
  };
}
