/*
 * Takes what the owner says about a topic from recording to proposal. Audio is saved and
 * transcribed, the words are stored as feedback, and changes are proposed that quote this
 * feedback. Apart from listing and transcribing, the steps first open the topic at the revision
 * the owner saw, so work on an outdated topic is refused.
 */
import { randomUUID } from "node:crypto";
import { sha256 } from "@main/util/digest";
import { canonicalChange } from "@shared/util/canonical";
import { recordings } from "../../index/recordings";
import type { Tool } from "../tool";
import { currentVersion, openTopic, propose, type TopicChange } from "./store";
import { readSources, sourceVersions } from "./view";

type Values = Record<string, unknown>;

/**
 * The checksum stands for the audio and stays the same, while the revision follows the transcript
 * once there is one.
 */
interface TopicRecording {
  source_id: string;
  revision: string;
  checksum: string;
  title: string;
  transcript: string;
}

const TRANSCRIPT = "The deposit is paid. We still need the train tickets.";
const CORRECTION = "The deposit is paid.";

/**
 * Recordings saved through the tool come first, then the fixed ones, whose fields are turned into
 * strings to fit the same type.
 */
export const listRecordings = ({ own }: Tool): TopicRecording[] => [
  ...own.all<TopicRecording>("audio"),
  ...recordings.map(({ id, transcript_hash, audio_hash, apple_title, transcript }) => ({
    source_id: String(id),
    revision: String(transcript_hash),
    checksum: String(audio_hash),
    title: String(apple_title),
    transcript: String(transcript),
  })),
];

export function saveAudio({ own }: Tool, { topic_id, expected_revision, mime, data }: Values) {
  const { title } = openTopic(own, topic_id, expected_revision);
  // Buffer.from skips characters that aren't base64 instead of throwing, so bad data shows up as
  // an empty buffer and is refused below.
  const bytes = Buffer.from(String(data), "base64");
  if (bytes.length === 0 || !String(mime).startsWith("audio/")) throw new Error("This is no recording.");
  const checksum = sha256(bytes);
  const source_id = `topic-audio:${randomUUID()}`;
  // The bytes themselves aren't kept, just their checksum, which also serves as the first
  // revision.
  const recording = { source_id, revision: checksum, checksum, title: `About ${title}`, transcript: "" };
  own.set("audio", source_id, recording);
  return recording;
}

/** Whatever was said, it reads the same. */
export function transcribe({ own }: Tool, { source_id }: Values) {
  // This finds recordings that saveAudio stored; the fixed ones aren't in this state and are
  // refused.
  const recording = own.get<TopicRecording>("audio", String(source_id));
  if (!recording) throw new Error("There is no such recording.");
  const transcribed = { ...recording, transcript: TRANSCRIPT, revision: sha256(TRANSCRIPT) };
  own.set("audio", recording.source_id, transcribed);
  return transcribed;
}

export function saveFeedback(tool: Tool, { op, request_id, ...feedback }: Values) {
  const { topic_id, expected_revision, expected_sources } = feedback;
  const topic = openTopic(tool.own, topic_id, expected_revision);
  // The versions of the topic's sources are worked out again and compared with those the owner had
  // seen. Feedback on a source that has changed since is refused.
  const versions = sourceVersions(readSources(tool, currentVersion(topic)));
  if (canonicalChange(versions) !== canonicalChange(expected_sources))
    throw new Error("The sources have changed.");
  const id = `feedback:${randomUUID()}`;
  // The operation and request id were split off above, so the stored feedback holds the content of
  // the request alone.
  tool.own.set("feedback", id, { id, ...feedback });
  return { id };
}

/** The changes, if each goes back to words that were saved. */
export function proposeChanges({ own }: Tool, { topic_id, expected_revision, changes }: Values) {
  const topic = openTopic(own, topic_id, expected_revision);
  const proposed = changes as TopicChange[];
  // The quotes are checked before anything is stored, so one that doesn't occur in its feedback
  // stops the whole proposal.
  for (const { feedback_id, quote = "" } of proposed) {
    const feedback = own.get<{ transcript: string }>("feedback", String(feedback_id));
    if (!feedback?.transcript.includes(quote)) throw new Error("The saved feedback doesn't say that.");
  }
  // The loop passes an empty list without complaint, so it needs a check of its own.
  if (proposed.length === 0) throw new Error("Nothing was proposed.");
  return { proposal_id: propose(own, topic.id, proposed).id };
}

export function suggestCorrections({ own }: Tool, { topic_id, expected_revision, feedback_id }: Values) {
  openTopic(own, topic_id, expected_revision);
  const feedback = own.get<{ transcript: string }>("feedback", String(feedback_id));
  if (!feedback) throw new Error("There is no such feedback.");
  // This is returned and not stored. Its quote is the whole transcript of the named feedback, so
  // it passes the check in proposeChanges when it is sent back.
  const correction: TopicChange = {
    key: `claim:${randomUUID()}`,
    value: { text: CORRECTION, kind: "fact", status: "completed", basis: "owner_reported" },
    reason: "You said so",
    feedback_id: String(feedback_id),
    quote: feedback.transcript,
  };
  return { changes: [correction], unresolved: ["Which train do you mean?"] };
}
