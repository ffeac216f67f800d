import { useVoiceDictation, type VoiceDictation } from "@renderer/voice/use-voice-dictation";
import { applyInterim } from "@shared/voice/voice-composer";
import { useEffect, useEffectEvent, useRef } from "react";
import type { PromptRecall } from "./prompt-recall";
import type { TextBoxRef } from "./text-box";

/** Dictation into the text box, from the place where the caret stood when it began. */
export function useDictatedText(textBox: TextBoxRef, recall: PromptRecall): VoiceDictation {
  const span = useRef({ anchor: 0, length: 0 });

  function place(text: string) {
    const box = textBox.current;
    if (!box) return;
    const { value, interimLength, caret } = applyInterim(
      box.value,
      span.current.anchor,
      span.current.length,
      text,
    );
    span.current.length = interimLength;
    box.value = value;
    box.setSelectionRange(caret, caret);
    box.focus();
    recall.end();
  }

  const dictation = useVoiceDictation({
    onStart() {
      span.current = { anchor: textBox.current?.selectionStart ?? 0, length: 0 };
    },
    onInterim: place,
    onFinal(text) {
      place(text);
      span.current.length = 0;
    },
  });

  const cancel = useEffectEvent(() => dictation.cancel());
  useEffect(() => () => cancel(), []);
  return dictation;
}
