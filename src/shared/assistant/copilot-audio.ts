/*
 * Checks a recorded question by its request id, its size and its audio type, and derives the
 * matching TypeScript type from the same schema.
 */
import { accepts } from "@shared/util/shapes";
import * as z from "zod/mini";
import { validNavigationId } from "./copilot-navigation";

export const MAX_RECORDING_BYTES = 2_000_000;

/**
 * Types match as whole strings: "audio/webm" passes bare, but "audio/ogg" needs its codec. Empty
 * bytes fail, and exactly 2,000,000 still pass.
 */
const copilotAudio = z.object({
  requestId: z.custom<string>(validNavigationId),
  bytes: z
    .instanceof(Uint8Array)
    .check(z.refine(({ length }) => length > 0 && length <= MAX_RECORDING_BYTES)),
  mimeType: z.enum([
    "audio/webm",
    "audio/webm;codecs=opus",
    "audio/ogg;codecs=opus",
    "audio/wav",
    "audio/mp4",
  ]),
});

/** One spoken question. */
export type CopilotAudio = z.infer<typeof copilotAudio>;

export const validCopilotAudio = accepts(copilotAudio);
