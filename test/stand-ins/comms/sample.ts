import type { commsEnvironment } from "./environment.mjs";
import { writeVoiceMemos } from "./index/recordings";
import { writeSampleIndex } from "./index/sample-index";

/** Writes the sample where the environment says. */
export function writeSample(env: ReturnType<typeof commsEnvironment>): void {
  writeSampleIndex(env.MORLEX_COMMS_INDEX);
  writeVoiceMemos(env.MORLEX_COMMS_VOICE_MEMOS_DIR);
}
