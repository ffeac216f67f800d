import { readLocal } from "@renderer/util/local-storage";
import { keepText } from "@renderer/util/unsaved-text";
import { parseJson } from "@shared/util/json";
import { createStore } from "zustand/vanilla";
import { byName, list, record, text } from "../reply-parts";
import { type Correction, correctionChange, correctionOf, type SavedWords } from "./corrections";
import { proposeChanges } from "./propose-changes";
import { changeTopics, readTopics } from "./requests";
import { saveSound } from "./save-sound";
import { recordSound, type SoundRecording } from "./sound-recorder";
import { type TopicChange, topicChange, withValue } from "./topic-change";
import {
  savedFeedback,
  suggestion,
  type TopicRecording,
  topicRecording,
  topicRecordings,
} from "./topic-replies";
import type { Claim } from "./topic-view";

type Card = TopicChange & {
  /** The user has written it by hand, or changed its words. */
  isOwn?: true;
  /** The digest of the topic's version that the user wrote it for. */
  version?: string;
  /** The words that it quotes were saved for a former version of the topic. */
  isOutdated?: true;
};

interface ExplanationState {
  transcript: string;
  /** The transcript as last saved; null once it has been typed in. */
  saved: SavedWords | null;
  /** Proposed corrections, and the positions of those that are ticked. */
  cards: Card[];
  ticked: number[];
  /** The last recording made here, and whether the topic service has it. */
  recording: (SoundRecording & { isSaved?: true }) | null;
  isRecording: boolean;
  /** The saved recording that the words come from. */
  audio: TopicRecording | null;
  /** All that it has; null until they are asked for. */
  recordings: TopicRecording[] | null;
  /** What the user has entered of the next one. */
  correction: Partial<Correction>;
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
  correction: {},
  unresolved: [],
  isUntranscribed: false,
};

/** What was saved or suggested before. It goes with the words that it quotes. */
const NOTHING_SAVED = { saved: null, cards: [], ticked: [] };

/** The user has emptied it. */
export const isGivenUp = ({ value }: Card): boolean => value.text.trim() === "";

/** These cards, with their ticks. */
function cardsThat(stay: (card: Card) => boolean | undefined, { cards, ticked }: ExplanationState) {
  const kept = cards.flatMap((card, at) => (stay(card) ? [{ card, isTicked: ticked.includes(at) }] : []));
  return {
    cards: kept.map(({ card }) => card),
    ticked: kept.flatMap(({ isTicked }, at) => (isTicked ? [at] : [])),
  };
}
const ownCards = (state: ExplanationState) => cardsThat(({ isOwn }) => isOwn, state);

function forNewVersion(state: ExplanationState) {
  const { cards, ticked } = ownCards(state);
  return { saved: null, ticked, cards: cards.map((card) => ({ ...card, isOutdated: true as const })) };
}

/** The user's own corrections and what they have entered of the next one, as this device keeps them. */
const keptCorrections = record({
  changes: list(topicChange),
  /** Those that the changes were written for, in the same order. */
  versions: list(text),
  entered: byName(text),
});

function readCorrections(key: string): Pick<ExplanationState, "cards" | "correction"> {
  const { changes, versions, entered } = keptCorrections.parse(parseJson(readLocal(key) ?? ""));
  // There may be another version of the topic by now.
  const cards = changes.map((change, at) => ({
    ...change,
    isOwn: true as const,
    isOutdated: true as const,
    version: versions[at] ?? "",
  }));
  return { cards, correction: entered as Partial<Correction> };
}

function keepCorrections(key: string, { cards, correction }: ExplanationState): void {
  const own = cards.filter((card) => card.isOwn && !isGivenUp(card));
  const changes = own.map(({ whole }) => whole);
  const versions = own.map(({ version }) => version);
  const isEmpty = changes.length === 0 && Object.values(correction).every((value) => !value);
  keepText(key, isEmpty ? null : JSON.stringify({ changes, versions, entered: correction }));
}

export interface ExplainedTopic {
  topicId: string;
  /** Of the accepted version that is being explained. */
  digest: string;
  sourceVersions: unknown;
  run(task: () => Promise<unknown>): Promise<void>;
}

/**
 * What the user says or writes about a topic, on its way to a set of corrections. Its words are kept on this device under
 * the key until they are saved.
 */
export function createExplanation(explained: ExplainedTopic, key: string) {
  const correctionsKey = `${key}:corrections`;
  const store = createStore<ExplanationState>(() => ({
    ...START,
    ...readCorrections(correctionsKey),
    transcript: readLocal(key) ?? "",
  }));
  const { getState: now, setState: set } = store;
  store.subscribe((state, { cards, correction }) => {
    if (state.cards !== cards || state.correction !== correction) keepCorrections(correctionsKey, state);
  });
  let topic = explained;
  let isOpen = false;
  let keepsSound = true;
  let stopRecorder: (() => void) | undefined;

  /** Goes on with the topic as it is now, until the returned function is called. That ends a recording under way. */
  function open(current: ExplainedTopic) {
    if (current.digest !== topic.digest) set(forNewVersion);
    topic = current;
    isOpen = true;
    keepsSound = true;
    return (keepsRecording: boolean) => {
      isOpen = false;
      keepsSound = keepsRecording && now().isRecording;
      stopRecorder?.();
    };
  }

  const version = () => ({ topic_id: topic.topicId, expected_revision: topic.digest });

  function write(transcript: string): void {
    set((state) => ({ ...ownCards(state), saved: null, transcript }));
    keepText(key, transcript || null);
  }

  /** The words of a recording take the place of a former one's, and stand below what the user has typed. */
  function takeWords(spoken: string, former: TopicRecording | null): void {
    const { transcript, saved } = now();
    const typed = saved ? "" : transcript.replace(former?.transcript ?? "", "").trim();
    write([typed, spoken].filter(Boolean).join("\n\n"));
  }

  async function record(): Promise<void> {
    stopRecorder = await recordSound((recorded) => {
      set({ isRecording: false, ...(keepsSound && { recording: recorded, audio: null }) });
      if (isOpen) void topic.run(saveRecording);
    });
    if (isOpen) set({ isRecording: true });
    else stopRecorder();
  }

  async function saveRecording(): Promise<void> {
    const { recording: unsaved, audio: before } = now();
    if (!unsaved) return;
    const saved = await saveSound(version(), unsaved.sound);
    if (now().recording !== unsaved) return;
    const isOtherChosen = now().audio !== before;
    set({
      recording: { ...unsaved, isSaved: true },
      ...(!isOtherChosen && { audio: saved }),
    });
  }

  async function transcribe(): Promise<void> {
    const { audio, transcript: before } = now();
    if (!audio) return;
    const written = topicRecording.parse(await changeTopics("transcribe", { source_id: audio.source_id }));
    if (now().audio !== audio) return;
    set({ audio: written });
    // What was typed meanwhile stays.
    if (now().transcript !== before) return;
    set({ unresolved: [], isUntranscribed: !written.transcript });
    if (!written.transcript) return;
    takeWords(written.transcript, audio);
    set(NOTHING_SAVED);
  }

  async function listRecordings(): Promise<void> {
    set({ recordings: topicRecordings.parse(await readTopics({ op: "recordings" })) });
  }

  function choose(chosen: TopicRecording): void {
    takeWords(chosen.transcript, now().audio);
    set({ audio: chosen });
  }

  async function saveTranscript(): Promise<SavedWords> {
    const { transcript: words, saved: parent, audio: spoken } = now();
    const reply = await changeTopics("feedback", {
      ...version(),
      expected_sources: topic.sourceVersions,
      transcript: words,
      ...(parent && { parent: parent.id }),
      ...(spoken && {
        audio: { source_id: spoken.source_id, revision: spoken.revision, checksum: spoken.checksum },
      }),
    });
    const saved = { id: savedFeedback.parse(reply).id, transcript: words };
    if (now().transcript === words) {
      set({ saved });
      keepText(key, null);
    }
    return saved;
  }

  async function suggest(): Promise<void> {
    const saved = await saveTranscript();
    const reply = await changeTopics("suggest", { ...version(), feedback_id: saved.id });
    if (now().saved !== saved) return;
    const { changes, unresolved } = suggestion.parse(reply);
    const { cards, ticked } = ownCards(now());
    set({ cards: [...cards, ...changes], ticked, unresolved, isUntranscribed: false });
  }

  /** What is emptied for one claim says nothing of another. */
  function aim(target: string): void {
    const entered = Object.entries(now().correction).filter(([, value]) => value);
    set({ correction: { ...Object.fromEntries(entered), target } });
  }

  async function addCard(claims?: Record<string, Claim>): Promise<void> {
    const { correction } = now();
    const saved = now().saved ?? (await saveTranscript());
    if (now().saved !== saved) return;
    const change = correctionChange(correctionOf(correction, claims), saved);
    set(({ cards }) => ({ cards: [...cards, { ...change, isOwn: true, version: topic.digest }] }));
    // What was entered meanwhile stays.
    if (now().correction === correction) set({ correction: {} });
  }

  function editCard(position: number, text: string): void {
    set(({ cards }) => ({
      cards: cards.map((card, at) =>
        at === position
          ? { version: topic.digest, ...card, ...withValue(card, "text", text), isOwn: true }
          : card,
      ),
    }));
  }

  function tick(position: number, isTicked: boolean): void {
    set(({ ticked }) => ({
      ticked: isTicked ? [...ticked, position] : ticked.filter((other) => other !== position),
    }));
  }

  async function withCurrentWords(card: Card): Promise<TopicChange> {
    if (!card.isOutdated) return card;
    const { saved } = now();
    const words = { transcript: card.quote, expected_sources: topic.sourceVersions };
    const { id } =
      saved?.transcript === card.quote
        ? saved
        : savedFeedback.parse(await changeTopics("feedback", { ...version(), ...words }));
    return topicChange.parse({ ...card.whole, feedback_id: id });
  }

  async function propose(): Promise<void> {
    if (!now().saved && now().transcript.trim()) await saveTranscript();
    const { cards, ticked, transcript } = now();
    const chosen = cards.filter((_, at) => ticked.includes(at));
    const changes: TopicChange[] = [];
    for (const card of chosen) changes.push(await withCurrentWords(card));
    await proposeChanges(version(), changes);
    // Words that were typed meanwhile are for another packet, and so are the user's other corrections.
    set((state) => {
      const isLeft = (card: Card) => !chosen.includes(card);
      if (state.transcript !== transcript) return cardsThat(isLeft, state);
      const { correction } = state;
      return { ...START, correction, ...cardsThat((card) => card.isOwn && isLeft(card), state) };
    });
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
    write,
    saveTranscript,
    suggest,
    edit: (change: Partial<Correction>) =>
      set(({ correction }) => ({ correction: { ...correction, ...change } })),
    aim,
    addCard,
    editCard,
    tick,
    propose,
  };
}

export type Explanation = ReturnType<typeof createExplanation>;

export interface FeedbackProps {
  explanation: Explanation;
  disabled: boolean;
  run: ExplainedTopic["run"];
}

/** Whether there is anything that only this device has. */
export function isUnsaved({ transcript, saved, recording, isRecording }: ExplanationState): boolean {
  return (transcript !== "" && !saved) || (recording !== null && !recording.isSaved) || isRecording;
}
