import { useCallback, useEffect, useRef, useState } from "react";

const MAX_SPOKEN_LENGTH = 1_500;

/** Reads replies aloud while the user wants it. Never with a remote voice, which would send them away. */
export function useSpokenReplies(open: boolean) {
  const [spoken, setSpoken] = useState(false);
  const speaking = useRef(false);

  useEffect(() => {
    if (!open || !spoken) return;
    speaking.current = true;
    // The first call only has the browser fetch the list, which comes too late for the call itself.
    speechSynthesis.getVoices();
    return () => {
      speaking.current = false;
      speechSynthesis.cancel();
    };
  }, [open, spoken]);

  const speak = useCallback((text: string) => {
    if (!speaking.current) return;
    speechSynthesis.cancel();
    const language = document.documentElement.lang || "en";
    const voice = speechSynthesis
      .getVoices()
      .find(({ localService, lang }) => localService && lang.startsWith(language));
    if (!voice) return;
    const utterance = new SpeechSynthesisUtterance(text.slice(0, MAX_SPOKEN_LENGTH));
    utterance.voice = voice;
    utterance.lang = voice.lang;
    speechSynthesis.speak(utterance);
  }, []);

  return { spoken, toggleSpoken: () => setSpoken(!spoken), speak };
}
