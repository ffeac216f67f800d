import { join } from "node:path";

export const OWNER_ADDRESS = "owner@example.test";

const program = (name) => join(import.meta.dirname, name);

/** How an application finds the tools, and their sample in the folder. `sample.ts` writes it. */
export const commsEnvironment = (folder) => ({
  MORLEX_COMMS_CLI_PATH: program("comms.mjs"),
  MORLEX_COMMS_INDEX: join(folder, "index", "comms.sqlite"),
  MORLEX_GWS_PATH: program("gws.mjs"),
  MORLEX_COMMS_VOICE_MEMOS_DIR: join(folder, "voice-memos"),
  ORU_DESKTOP_WORK_MAILBOX: OWNER_ADDRESS,
  STANDIN_COMMS_LOG: join(folder, "runs.jsonl"),
  STANDIN_COMMS_ANSWERS: join(folder, "answers"),
});
