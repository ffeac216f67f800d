import { useVoiceDictation, type VoiceDictation } from "@renderer/voice/use-voice-dictation";
import { applyInterim, followEdit, setApart } from "@shared/voice/voice-composer";
import { useEffect, useEffectEvent, useRef } from "react";
import type { PromptRecall } from "./prompt-recall";
import { insertText, type TextBoxRef } from "./text-box";

/** Dictation into the text box, from the place where the caret stood when it began. */
export function useDictatedText(textBox: TextBoxRef, recall: PromptRecall): VoiceDictation {
  /** The dictated span, and the text that it was last measured in. */
  const known = useRef({ span: { anchor: 0, length: 0 }, value: "" });

  function followUser({ value, selectionEnd }: HTMLTextAreaElement) {
    known.current = { span: followEdit(known.current.span, known.current.value, value, selectionEnd), value };
  }

  function place(transcript: string) {
    const box = textBox.current;
    if (!box) return;
    // A recalled prompt or a long insert changes the text without an input event.
    followUser(box);
    const { anchor, length } = known.current.span;
    const text = setApart(box.value.slice(0, anchor), transcript, box.value.slice(anchor + length));
    const { value, interimLength, caret } = applyInterim(box.value, anchor, length, text);
    if (value !== box.value) insertText(box, text, anchor, anchor + length);
    known.current = { span: { anchor, length: interimLength }, value };
    box.setSelectionRange(caret, caret);
    box.focus();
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
