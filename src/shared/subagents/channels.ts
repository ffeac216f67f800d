import { text } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";
import { z } from "zod";
import type { SubagentTask } from "./subagent-task";
import type { SubagentTranscriptResult } from "./transcript";
import { parseTranscriptRef, type TranscriptRef } from "./transcript-ref";

export interface SubagentList {
  /** False when the engine has no list of its subagents. Then `tasks` are those known to be at work. */
  supported: boolean;
  tasks: SubagentTask[];
}

const error = "A runtime id, a transcript ref and a non-negative integer cursor are required";

const transcriptRef = z
  .custom<TranscriptRef>()
  .transform(parseTranscriptRef)
  .pipe(z.custom<TranscriptRef>((ref) => ref !== undefined, { error }));

export const subagentsChannels = {
  list: request("subagent:list", text("runtimeId")).returns<SubagentList>(),
  getTranscript: request(
    "subagent:get-transcript",
    z.string({ error }),
    transcriptRef,
    z.int({ error }).min(0, { error }),
  ).returns<SubagentTranscriptResult>(),
};
