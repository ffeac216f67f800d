import { writeFileSync } from "node:fs";
import { join } from "node:path";
import type { CouncilAgentId } from "@shared/council/council-config";
import { tempDir } from "./sandbox";
import { putOnPath, readJsonLines, setEnv } from "./stand-ins";

/** One run of a consultant. Without a `plan` it answers "Plan 1 of claude", "Plan 2 of claude" and so on. */
export interface ScriptedRun {
  plan?: string;
  thinking?: string;
  /** Claude only: the text of its result line. */
  final?: string;
  /** Printed in place of the stream. */
  raw?: string;
  stderr?: string;
  exit?: number;
  everyMs?: number;
  hang?: boolean;
  ignoreTerm?: boolean;
}

interface RecordedRun {
  pid: number;
  args: string[];
  cwd: string;
  prompt: string;
}

/** Installs the members named in the script until the test ends. Leave "oru" out where the stand-in engine plays it. */
export function installConsultants(script: Partial<Record<CouncilAgentId, ScriptedRun[]>>) {
  const folder = tempDir("consultants");
  writeFileSync(join(folder, "script.json"), JSON.stringify(script));
  setEnv({ STANDIN_CONSULTANTS: folder });
  return {
    bin: putOnPath("consultants/consultant.mjs", Object.keys(script)),
    runs: (member: CouncilAgentId) => readJsonLines<RecordedRun>(join(folder, `${member}.jsonl`)),
  };
}
