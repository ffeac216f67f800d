import { writeVoiceMemos } from "./index/recordings";
import { writeSampleIndex } from "./index/sample-index";

/** Writes the sample where the environment says. */
export function writeSample({ MORLEX_COMMS_INDEX, MORLEX_COMMS_VOICE_MEMOS_DIR }: NodeJS.ProcessEnv): void {
  writeSampleIndex(MORLEX_COMMS_INDEX!);
  writeVoiceMemos(MORLEX_COMMS_VOICE_MEMOS_DIR!);
}
