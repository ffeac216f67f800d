import { useAppStore } from "@renderer/store/app-store";
import { EMPTY_COMPOSER_DRAFT } from "@renderer/store/chat/kept-drafts";
import { useVoiceDictation, type VoiceDictation } from "@renderer/voice/use-voice-dictation";
import { applyInterim, followEdit, setApart } from "@shared/voice/voice-composer";
import { useEffect, useEffectEvent, useLayoutEffect, useRef } from "react";
import type { PromptRecall } from "./prompt-recall";
import { insertText, type TextBoxRef } from "./text-box";
import { takesLetters } from "./use-stray-letters";

/** By workspace: the last words may arrive when their composer has given way to another of its workspace, or to none. */
const boxes = new Map<string, HTMLTextAreaElement>();

/** Whoever types elsewhere by the time the words come goes on there. */
function isTypingElsewhere(box: HTMLTextAreaElement): boolean {
  const { activeElement } = document;
  return activeElement !== null && activeElement !== box && takesLetters(activeElement);
}

/** Dictation into the text box, from the place where the caret stood when it began. */
export function useDictatedText(
  workspaceId: string,
  textBox: TextBoxRef,
  recall: PromptRecall,
): VoiceDictation {
  /** The dictated span, and the text that it was last measured in. */
  const known = useRef({ span: { anchor: 0, length: 0 }, value: "" });
  useLayoutEffect(() => {
    const box = textBox.current;
    if (!box) return;
    boxes.set(workspaceId, box);
    return () => {
      if (boxes.get(workspaceId) === box) boxes.delete(workspaceId);
    };
  }, [workspaceId, textBox]);

  function followUser({ value, selectionEnd }: Pick<HTMLTextAreaElement, "value" | "selectionEnd">) {
    const { span, value: before } = known.current;
    // What is typed once all is said goes on after the words, also if none of them has come yet.
    const goesOn =
      dictation.phase === "transcribing" && value.startsWith(before.slice(0, span.anchor + span.length));
    known.current = { span: goesOn ? span : followEdit(span, before, value, selectionEnd), value };
  }

  /** Where the transcript so far belongs in a text that the user may have changed. */
  function fitIn(transcript: string, held: Pick<HTMLTextAreaElement, "value" | "selectionEnd">) {
    // A recalled prompt or a long insert changes the text without an input event.
    followUser(held);
    const { anchor, length } = known.current.span;
    const text = setApart(held.value.slice(0, anchor), transcript, held.value.slice(anchor + length));
    return { anchor, length, text, ...applyInterim(held.value, anchor, length, text) };
  }

  function placeInDraft(transcript: string) {
    const { composerDrafts, saveComposerDraft } = useAppStore.getState();
    const draft = composerDrafts[workspaceId] ?? EMPTY_COMPOSER_DRAFT;
    const { value } = fitIn(transcript, { value: draft.text, selectionEnd: draft.text.length });
    saveComposerDraft(workspaceId, { ...draft, text: value });
  }

  function place(transcript: string) {
    const box = boxes.get(workspaceId);
    if (!box) return placeInDraft(transcript);
    const { anchor, length, text, value, interimLength, caret } = fitIn(transcript, box);
    const typedAt = box.selectionStart;
    const staysAway = isTypingElsewhere(box);
    if (staysAway) {
      box.setRangeText(text, anchor, anchor + length);
      // As when the field is left: the draft is saved.
      box.dispatchEvent(new Event("change"));
    } else if (value !== box.value) insertText(box, text, anchor, anchor + length);
    known.current = { span: { anchor, length: interimLength }, value };
    // Whoever has typed on in front of the words or behind them goes on there, too.
    const caretNow = typedAt < anchor ? typedAt : Math.max(caret, typedAt + text.length - length);
    box.setSelectionRange(caretNow, caretNow);
    if (!staysAway) box.focus();
    recall.end();
  }

  const dictation = useVoiceDictation({
    onStart() {
      const { value = "", selectionStart = 0 } = textBox.current ?? {};
      known.current = { span: { anchor: selectionStart, length: 0 }, value };
    },
    onInterim: place,
    onFinal: place,
  });

  const active = dictation.phase !== "idle";
  const onInput = useEffectEvent(followUser);
  useEffect(() => {
    const box = textBox.current;
    if (!box || !active) return;
    const listener = () => onInput(box);
    box.addEventListener("input", listener);
    return () => box.removeEventListener("input", listener);
  }, [active, textBox]);

  return dictation;
}
