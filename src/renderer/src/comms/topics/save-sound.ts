/*
 * Uploads a recording through `addOnce`, with the checksum of its bytes as its identity. The list
 * of saved recordings is searched for that checksum, and the upload is the step that makes a new
 * entry.
 */
import { readFileAsBase64 } from "@renderer/util/read-file-as-base64";
import { sha256 } from "@renderer/util/sha256";
import { addOnce, forgetWish } from "../add-once";
import { changeTopics, readTopics } from "./requests";
import { type TopicRecording, topicRecording, topicRecordings } from "./topic-replies";

const asEntry = (recording: TopicRecording) => ({ id: recording.source_id, recording });

/** Saves what was recorded about a topic, once: the service tells each recording's checksum. */
export async function saveSound(
  version: { topic_id: string; expected_revision: string },
  sound: Blob,
): Promise<TopicRecording> {
  const checksum = await sha256(await sound.arrayBuffer());
  // Names topic and checksum, so the same sound under another topic is a separate wish.
  const wish = `recording ${version.topic_id} ${checksum}`;
  const { recording } = await addOnce({
    wish,
    known: [],
    read: async () => topicRecordings.parse(await readTopics({ op: "recordings" })).map(asEntry),
    isIt: (entry) => entry.recording.checksum === checksum,
    async send() {
      // Drops the parameters: "audio/webm;codecs=opus" becomes "audio/webm".
      const mime = sound.type.replace(/;.*/s, "");
      const data = await readFileAsBase64(sound);
      return asEntry(topicRecording.parse(await changeTopics("audio", { ...version, mime, data })));
    },
  });
  // Reached only after success; a failed save keeps its wish.
  forgetWish(wish);
  return recording;
}
