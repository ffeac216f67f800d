import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { sha256 } from "@main/util/digest";
import Sqlite from "better-sqlite3";
import { insertRows, type Row } from "./schema";
import { ago, DAY, dayAgo, HOUR } from "./times";

const MEMO_POLICY = "comms-memo/3";

const RECORDINGS = [
  {
    name: "r1",
    age: 3 * HOUR,
    title: "After the call with Ada",
    text: "Tell Ada that we take the corner room.",
  },
  { name: "r2", age: 2 * DAY, title: "Kitchen ideas", text: "Ask the carpenter about open shelves." },
];

const audioOf = (name: string) => Buffer.from(`not really sound: ${name}`);

export const recordings: Row[] = RECORDINGS.map(({ name, age, title, text }) => ({
  id: `memo:${name}`,
  source_id: name,
  status: "indexed",
  recorded_at: ago(age),
  apple_title: title,
  transcript: text,
  transcript_hash: sha256(text),
  audio_hash: sha256(audioOf(name)),
  suggestion: {
    attention: "needs_me",
    action: "reply",
    evidence: [{ message_id: `memo:${name}`, excerpt: text }],
    uncertain: false,
  },
  suggestion_hash: sha256(text),
  suggestion_policy: MEMO_POLICY,
}));

export const recordingStates: Row[] = [
  { memo_id: "memo:r2", state: "deferred", until_at: dayAgo(-1), updated_at: ago(HOUR) },
];

export const recordingProposals: Row[] = [
  {
    id: "memo-link:kitchen",
    memo_id: "memo:r2",
    group_id: "project:kitchen",
    state: "pending",
    transcript_hash: recordings[1]!.transcript_hash!,
    policy: MEMO_POLICY,
    evidence: [{ excerpt: RECORDINGS[1]!.text }],
    updated_at: ago(HOUR),
  },
];

const SECONDS_FROM_1970_TO_2001 = 978_307_200;

/** The same recordings as the system's own application keeps them: a catalogue, and a file for each. */
export function writeVoiceMemos(folder: string): void {
  mkdirSync(folder, { recursive: true });
  const catalogue = new Sqlite(join(folder, "CloudRecordings.db"));
  catalogue.exec(
    "CREATE TABLE ZCLOUDRECORDING (ZUNIQUEID TEXT, ZPATH TEXT, ZDATE REAL, ZDURATION REAL, ZCUSTOMLABELFORSORTING TEXT, ZENCRYPTEDTITLE TEXT)",
  );
  for (const { name, age, title } of RECORDINGS) {
    writeFileSync(join(folder, `${name}.m4a`), audioOf(name));
    insertRows(catalogue, "ZCLOUDRECORDING", [
      {
        ZUNIQUEID: name,
        ZPATH: `${name}.m4a`,
        ZDATE: (Date.now() - age) / 1000 - SECONDS_FROM_1970_TO_2001,
        ZDURATION: 12.5,
        ZCUSTOMLABELFORSORTING: title,
        ZENCRYPTEDTITLE: title,
      },
    ]);
  }
  catalogue.close();
}
