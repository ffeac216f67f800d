import { followEdit, setApart } from "@shared/voice/voice-composer";

/** Whoever has typed within this time may be in the middle of a word. */
const TYPING_MS = 1500;

export type Field = Pick<HTMLTextAreaElement, "value" | "selectionStart" | "selectionEnd">;

/** Where spoken words go in a text that the user goes on writing. */
export interface SpokenWords {
  /** Where those belong that were said last. */
  place: number;
  /** Where those belong that are said from now on. */
  nextPlace: number;
  /** The text in which that was measured. */
  value: string;
  /** All that has been put into it. */
  heard: string;
  /** When the user last typed right in front of the words to come, as to correct earlier ones. */
  typedAheadAt: number | null;
}

export const spokenFrom = (place: number, value: string): SpokenWords => ({
  place,
  nextPlace: place,
  value,
  heard: "",
  typedAheadAt: null,
});

/** `owesWords`: some were said that haven't come yet. */
export function followUser(
  known: SpokenWords,
  { value, selectionEnd: caret }: Field,
  owesWords: boolean,
): SpokenWords {
  const { place, nextPlace, value: before, typedAheadAt } = known;
  if (value === before) return known;
  // What is typed after such words belongs behind them; a correction of earlier ones doesn't.
  const goesOn = owesWords && typedAheadAt === null && value.startsWith(before.slice(0, place));
  const placeNow = goesOn ? place : followEdit(place, before, value, caret);
  return {
    ...known,
    place: placeNow,
    nextPlace: followEdit(nextPlace, before, value, caret),
    value,
    typedAheadAt: !goesOn && placeNow === caret ? performance.now() : null,
  };
}

/** Adds what is new in the transcript so far: what came before is the user's. */
export function addWords(known: SpokenWords, transcript: string, field: Field) {
  const { place, nextPlace, heard, typedAheadAt } = known;
  const [before, after] = [field.value.slice(0, place), field.value.slice(place)];
  const isTyping = typedAheadAt !== null && performance.now() - typedAheadAt < TYPING_MS;
  // From the second time on, they begin with a space.
  const words = transcript.slice(heard.length);
  const text = setApart(before, isTyping || /\S$/.test(before) ? words : words.trimStart(), after);
  const value = before + text + after;

  const goesOnAt = nextPlace > place ? nextPlace + text.length : place + text.trimEnd().length;
  // Whoever has typed on in front of the words or behind them, or marked a word to correct it, goes on there, too.
  const { selectionStart: start, selectionEnd: end } = field;
  const isBehind = isTyping ? start > place : start >= place;
  return {
    known: { ...spokenFrom(goesOnAt, value), heard: transcript },
    place,
    text,
    field: {
      value,
      selectionStart: isBehind ? start + text.length : start,
      selectionEnd: isBehind || end > place ? end + text.length : end,
    },
  };
}
