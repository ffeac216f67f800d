/*
 * Ties one SpokenQuestions object to the life of a component. It reports its state through
 * setState, hears of place changes, and is cancelled when the panel closes or the component
 * unmounts.
 */
import { useEffect, useRef, useState } from "react";
import { onPlaceChange } from "../navigation/place";
import { type CopilotVoiceState, type SpokenQuestionListener, SpokenQuestions } from "./spoken-questions";

/** Push to talk. `onText` gets each question once; closing the panel, or moving on while one speaks, discards it. */
export function useCopilotVoice(open: boolean, onText: SpokenQuestionListener) {
  const [state, setState] = useState<CopilotVoiceState>("idle");
  // The object outlives each render, so it calls through this ref to reach the newest callback.
  const latest = useRef(onText);
  useEffect(() => {
    latest.current = onText;
  });
  const [questions] = useState(() => new SpokenQuestions(setState, (...heard) => latest.current(...heard)));

  useEffect(() => {
    const undo = onPlaceChange(() => questions.placeChanged());
    return () => {
      undo();
      questions.cancel();
    };
  }, [questions]);

  useEffect(() => {
    if (!open) questions.cancel();
  }, [open, questions]);

  // Made once, so the functions keep their identity.
  const [actions] = useState(() => ({
    start: () => questions.start(),
    stop: () => questions.stop(),
    cancel: () => questions.cancel(),
  }));
  return { state, ...actions };
}
