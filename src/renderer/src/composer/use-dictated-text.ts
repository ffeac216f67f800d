import { useAppStore } from "@renderer/store/app-store";
import { EMPTY_COMPOSER_DRAFT } from "@renderer/store/chat/kept-drafts";
import { useVoiceDictation, type VoiceDictation } from "@renderer/voice/use-voice-dictation";
import { followEdit, setApart } from "@shared/voice/voice-composer";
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

type Field = Pick<HTMLTextAreaElement, "value" | "selectionEnd">;

/** Whoever has typed within this time may be in the middle of a word. */
const TYPING_MS = 1500;

const beginningAt = (place: number, value: string) => ({
  /** Where the words belong that were said last. */
  place,
  /** Where those belong that are said from now on. */
  nextPlace: place,
  /** The text in which that was measured. */
  value,
  /** All that has been put into it. */
  heard: "",
  /** When the user last typed right in front of the words to come, as to correct earlier ones. */
  typedAheadAt: null as number | null,
});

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
  const known = useRef(beginningAt(0, ""));
  const leaving = useRef<Field>(null);
  useLayoutEffect(() => {
    const box = textBox.current;
    if (!box) return;
    boxes.set(workspaceId, box);
    return () => {
      if (boxes.get(workspaceId) === box) boxes.delete(workspaceId);
    };
  }, [workspaceId, textBox]);

  function followUser({ value, selectionEnd: caret }: Field) {
    const { place, nextPlace, value: before, typedAheadAt } = known.current;
    if (value === before) return;
    // What is typed after words that were said but haven't come yet belongs behind them; a correction of earlier ones doesn't.
    const goesOn = typedAheadAt === null && value.startsWith(before.slice(0, place)) && dictation.owesWords();
    const placeNow = goesOn ? place : followEdit(place, before, value, caret);
    known.current = {
      ...known.current,
      place: placeNow,
      nextPlace: followEdit(nextPlace, before, value, caret),
      value,
      typedAheadAt: !goesOn && placeNow === caret ? performance.now() : null,
    };
  }

  /** What is new in the transcript, and where it belongs in a text that the user may have changed. */
  function fitIn(transcript: string, held: Field) {
    // A recalled prompt or a long insert changes the text without an input event.
    followUser(held);
    const { place, nextPlace, heard, typedAheadAt } = known.current;
    const [before, after] = [held.value.slice(0, place), held.value.slice(place)];
    const isTyping = typedAheadAt !== null && performance.now() - typedAheadAt < TYPING_MS;
    // From the second time on, they begin with a space.
    const words = transcript.slice(heard.length);
    const text = setApart(before, isTyping || /\S$/.test(before) ? words : words.trimStart(), after);
    const value = before + text + after;
    const goesOnAt = nextPlace > place ? nextPlace + text.length : place + text.trimEnd().length;
    known.current = { ...beginningAt(goesOnAt, value), heard: transcript };
    return { place, text, value, isTyping };
  }

  function placeInDraft(transcript: string) {
    const { composerDrafts, saveComposerDraft } = useAppStore.getState();
    const draft = composerDrafts[workspaceId] ?? EMPTY_COMPOSER_DRAFT;
    const { value } = fitIn(transcript, { value: draft.text, selectionEnd: draft.text.length });
    saveComposerDraft(workspaceId, { ...draft, text: value });
  }

  function add(transcript: string) {
    if (leaving.current) {
      leaving.current.value = fitIn(transcript, leaving.current).value;
      return;
    }
    const box = boxes.get(workspaceId);
    if (!box) return placeInDraft(transcript);
    const { selectionStart: start, selectionEnd: end } = box;
    const staysAway = isTypingElsewhere(box);
    const { place, text, isTyping } = fitIn(transcript, box);
    if (text && staysAway) {
      box.setRangeText(text, place, place);
      // As when the field is left: the draft is saved.
      box.dispatchEvent(new Event("change"));
    } else if (text) insertText(box, text, place, place);
    // Whoever has typed on in front of the words or behind them, or marked a word to correct it, goes on there, too.
    const isBehind = isTyping ? start > place : start >= place;
    box.setSelectionRange(
      isBehind ? start + text.length : start,
      isBehind || end > place ? end + text.length : end,
    );
    if (!staysAway) box.focus();
    recall.end();
  }

  const dictation = useVoiceDictation({
    onStart() {
      const { value = "", selectionStart = 0 } = textBox.current ?? {};
      known.current = beginningAt(selectionStart, value);
    },
    onInterim: add,
    onFinal: add,
  });

  const active = dictation.phase !== "idle";
  const onInput = useEffectEvent(followUser);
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
