import { z } from "zod";

const name = z.string().refine((value) => value.trim() !== "");

const transcriptRefSchema = z.discriminatedUnion("kind", [
  z.object({ kind: z.literal("quon"), subagentId: name }),
  z.object({ kind: z.literal("oru-async"), asyncId: name, childId: name.optional() }),
  z.object({ kind: z.literal("oru-foreground"), sessionFile: name.optional() }),
  z.object({ kind: z.literal("none") }),
]);

/** Where a subagent's transcript is read. */
export type TranscriptRef = z.infer<typeof transcriptRefSchema>;

export type AsyncTranscriptRef = Extract<TranscriptRef, { kind: "oru-async" }>;

/** The reference rebuilt from an untrusted value, without any field it doesn't need. */
export function parseTranscriptRef(value: unknown): TranscriptRef | undefined {
  return transcriptRefSchema.safeParse(value).data;
}
