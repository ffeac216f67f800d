/** How much of one dictation's speech has become text. */
export interface SpeechCoverage {
  everSawSpeech: boolean;
  /** The stretch that isn't text yet holds speech. */
  segmentHasSpeech: boolean;
  lastVoiceAt: number;
}

export function segmentPaused(state: SpeechCoverage, now: number, pauseMs: number): boolean {
  return state.segmentHasSpeech && now - state.lastVoiceAt >= pauseMs;
}

export function allSpeechFixed(state: SpeechCoverage): boolean {
  return state.everSawSpeech && !state.segmentHasSpeech;
}
