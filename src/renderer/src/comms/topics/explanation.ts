import { readFileAsBase64 } from "@renderer/util/read-file-as-base64";
import { createStore } from "zustand/vanilla";
import { type Row, row, rows, str } from "../replies";
import { type Correction, correctionChange, NEW_CLAIM, type SavedWords } from "./corrections";
import { changeTopics, readTopics } from "./requests";
import { recordSound, type SoundRecording } from "./sound-recorder";
import type { Topics } from "./topics";

interface ExplanationState {
  transcript: string;
  /** The transcript as last saved; null once it has been typed in. */
  saved: SavedWords | null;
  /** Proposed corrections, and the positions of those that are ticked. */
  cards: Row[];
  ticked: number[];
  /** The last recording made here, and whether the topic service has it. */
  recording: (SoundRecording & { isSaved?: true }) | null;
  isRecording: boolean;
  /** The saved recording that the words come from. */
  audio: Row | null;
  /** All that it has; null until they are asked for. */
  recordings: Row[] | null;
  correction: Correction;
  /** What a suggestion left open. */
  unresolved: string[];
  /** The last recording could not be written down. */
  isUntranscribed: boolean;
}

const START: ExplanationState = {
  transcript: "",
  saved: null,
  cards: [],
  ticked: [],
  recording: null,
  isRecording: false,
  audio: null,
  recordings: null,
  correction: { target: NEW_CLAIM, text: "", kind: "fact", status: "uncertain", due: "", owner: "" },
  unresolved: [],
  isUntranscribed: false,
};

/** Other words than those that were saved: no correction may quote them as if they were, nor stay from before. */
const newWords = (transcript: string) => ({ transcript, saved: null, cards: [], ticked: [] });

interface ExplainedTopic {
  topicId: string;
  /** Of the accepted version that is being explained. */
  digest: string;
  sourceVersions: unknown;
  run: Topics["run"];
}

/** What the user says or writes about a topic, on its way to a set of corrections. It can go on from an earlier one. */
export function createExplanation(
  { topicId, digest, sourceVersions, run }: ExplainedTopic,
  earlier: Pick<ExplanationState, "transcript" | "recording" | "audio"> = START,
) {
  const { transcript, recording, audio } = earlier;
  const store = createStore<ExplanationState>(() => ({ ...START, transcript, recording, audio }));
  const { getState: now, setState: set } = store;
  const topic = { topic_id: topicId, expected_revision: digest };
  let isOpen = false;
  let stopRecorder: (() => void) | undefined;

  function open() {
    isOpen = true;
    return () => {
      isOpen = false;
      stopRecorder?.();
    };
  }

  async function record(): Promise<void> {
    stopRecorder = await recordSound((recorded) => {
      set({ recording: recorded, isRecording: false, audio: null });
      if (isOpen) void run(saveRecording);
    });
    if (isOpen) set({ isRecording: true });
    else stopRecorder();
  }

  async function saveRecording(): Promise<void> {
    const { recording: unsaved, audio: before } = now();
    if (!unsaved) return;
    const { sound } = unsaved;
    const mime = sound.type.replace(/;.*/s, "");
    const reply = await changeTopics("audio", { ...topic, mime, data: await readFileAsBase64(sound) });
    if (now().recording !== unsaved) return;
    const isOtherChosen = now().audio !== before;
    set({ recording: { ...unsaved, isSaved: true }, ...(!isOtherChosen && { audio: row(reply) }) });
  }

  async function transcribe(): Promise<void> {
    const { audio, transcript: before } = now();
    const written = row(await changeTopics("transcribe", { source_id: str(audio?.source_id) }));
    if (now().audio !== audio) return;
    set({ audio: written });
    // What was typed meanwhile stays.
    if (now().transcript !== before) return;
    const text = str(written.transcript);
    set({ unresolved: [], isUntranscribed: !text, ...(text && newWords(text)) });
  }

  async function listRecordings(): Promise<void> {
    set({ recordings: rows(await readTopics({ op: "recordings" })) });
  }

  function choose(chosen: Row): void {
    set({ audio: chosen, ...newWords(str(chosen.transcript)) });
  }

  async function saveTranscript(): Promise<SavedWords> {
    const { transcript: words, saved: parent, audio: spoken } = now();
    const reply = await changeTopics("feedback", {
      ...topic,
      expected_sources: sourceVersions,
      transcript: words,
      ...(parent && { parent: parent.id }),
      ...(spoken && {
        audio: { source_id: spoken.source_id, revision: spoken.revision, checksum: spoken.checksum },
      }),
    });
    const saved = { id: str(row(reply).id), transcript: words };
    if (now().transcript === words) set({ saved });
    return saved;
  }

  async function suggest(): Promise<void> {
    const saved = await saveTranscript();
    const { changes, unresolved } = row(await changeTopics("suggest", { ...topic, feedback_id: saved.id }));
    if (now().saved !== saved) return;
    const notes = Array.isArray(unresolved) ? unresolved.map(str) : [];
    set({ cards: rows(changes), ticked: [], unresolved: notes, isUntranscribed: false });
  }

  async function addCard(): Promise<void> {
    const { correction } = now();
    const saved = now().saved ?? (await saveTranscript());
    if (now().saved !== saved) return;
    const card = correctionChange(correction, saved);
    set(({ cards }) => ({ cards: [...cards, card], correction: { ...now().correction, text: "" } }));
  }

  function editCard(position: number, text: string): void {
    const reword = (card: Row) => ({ ...card, value: { ...row(card.value), text } });
    set(({ cards }) => ({ cards: cards.map((card, at) => (at === position ? reword(card) : card)) }));
  }

  function tick(position: number, isTicked: boolean): void {
    set(({ ticked }) => ({
      ticked: isTicked ? [...ticked, position] : ticked.filter((other) => other !== position),
    }));
  }

  async function propose(): Promise<void> {
    const { cards, ticked } = now();
    await changeTopics("propose", { ...topic, changes: cards.filter((_, at) => ticked.includes(at)) });
  }

  return {
    store,
    open,
    isOpen: () => isOpen,
    record,
    stopRecording: () => stopRecorder?.(),
    saveRecording,
    transcribe,
    listRecordings,
    choose,
    write: (words: string) => set(newWords(words)),
    saveTranscript,
    suggest,
    edit: (change: Partial<Correction>) =>
      set(({ correction }) => ({ correction: { ...correction, ...change } })),
    addCard,
    editCard,
    tick,
    propose,
  };
}

export type Explanation = ReturnType<typeof createExplanation>;

/** Whether there is anything that the user would miss. */
export function hasWords({ transcript, recording, isRecording }: ExplanationState): boolean {
  return transcript.trim() !== "" || recording !== null || isRecording;
}
