import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { commsEnvironment } from "../stand-ins/comms/environment.mjs";
import { writeSample } from "../stand-ins/comms/sample";
import { tempDir } from "./sandbox";
import { readJsonLines, setEnv } from "./stand-ins";

export { CONVERSATIONS, messageId } from "../stand-ins/comms/index/messages";

/** One run of the comms tool or the mail tool. */
export interface CommsRun {
  program: "comms" | "gws";
  args: string[];
  input: string;
  /** The MORLEX_COMMS_INDEX that it was given. */
  index: string | null;
}

interface CommsAnswer {
  /** An object is printed as JSON. */
  stdout?: string | object;
  exit?: number;
  /** Between printing and ending. */
  delayMs?: number;
}

/**
 * The sample index with the stand-in comms and mail tools, found by a host of this process until the test ends, and by
 * one that is launched with `env`. Start it before the host.
 */
export function startComms() {
  const env = commsEnvironment(tempDir("comms"));
  writeSample(env);
  setEnv(env);
  return {
    env,
    indexPath: env.MORLEX_COMMS_INDEX,
    /** All runs so far, oldest first. */
    runs: () => readJsonLines<CommsRun>(env.STANDIN_COMMS_LOG),
    /** Answers this to every command that begins with these words, such as "index refresh" or "gws gmail". */
    answer(words: string, { stdout = "", ...answer }: CommsAnswer) {
      mkdirSync(env.STANDIN_COMMS_ANSWERS, { recursive: true });
      const printed = typeof stdout === "string" ? stdout : JSON.stringify(stdout);
      const path = join(env.STANDIN_COMMS_ANSWERS, `${words}.json`);
      writeFileSync(path, JSON.stringify({ stdout: printed, ...answer }));
    },
  };
}
