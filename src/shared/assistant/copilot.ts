import { type ContentReference, validReference, zolReference } from "@shared/content/workspace-references";
import { accepts, boundedList, boundedText, filledText, requestId } from "@shared/util/shapes";
import * as z from "zod/mini";
import type { DraftArtifact } from "./workspace-drafts";

// The assistant's one conversation, as the host keeps it and the page draws it.

export const MAX_MESSAGES = 100;
export const MAX_MEMORIES = 32;
export const MAX_TURN_READS = 50;
export const MAX_TURN_ARTIFACTS = 50;
export const MAX_MESSAGE_LENGTH = 12_000;
export const MAX_SEND_LENGTH = 8_000;
export const MAX_MEMORY_LENGTH = 500;

const finite = z.number();

const surface = z.object({
  version: z.literal(1),
  view: boundedText(80),
  label: boundedText(180),
  project: z.nullable(boundedText(180)),
  task: z.nullable(boundedText(180)),
  workspaceId: z.nullish(boundedText(100)),
  pageId: z.nullish(boundedText(100)),
  summary: boundedText(2_000),
});

const sharedSurface = z.nullable(surface);

const read = z.object({
  workspaceId: boundedText(100),
  operation: boundedText(40),
  title: boundedText(240),
  at: finite,
  reference: z.optional(z.custom<ContentReference>((value) => validReference(value))),
  /** Whether it is the user's alone, and not of a workspace that others share. */
  personal: z.optional(z.boolean()),
});

const draft = { id: requestId, workspaceId: boundedText(100), title: boundedText(500) };

const artifact = z.discriminatedUnion("kind", [
  z.object({ ...draft, kind: z.enum(["proposal", "comms", "schema-proposal"]) }),
  z.object({
    ...draft,
    kind: z.literal("trip-plan"),
    reference: zolReference.check(z.refine(({ entity }) => entity === "trip")),
  }),
]);

const message = z.object({
  id: z.string(),
  role: z.enum(["user", "assistant"]),
  text: boundedText(MAX_MESSAGE_LENGTH),
  at: finite,
  surface: sharedSurface,
  state: z.enum(["pending", "complete", "interrupted", "failed"]),
  truncated: z.optional(z.boolean()),
  source: z.optional(z.literal("navigation")),
  reads: z.optional(boundedList(read, MAX_TURN_READS)),
  readsTruncated: z.optional(z.boolean()),
  artifacts: z.optional(boundedList(artifact, MAX_TURN_ARTIFACTS)),
  /** Whether something personal was read for the reply, or for an earlier one that it may repeat. */
  personal: z.optional(z.boolean()),
});

const memory = z.object({ id: z.string(), text: boundedText(MAX_MEMORY_LENGTH), at: finite });

const conversation = z.object({
  version: z.literal(1),
  messages: boundedList(message, MAX_MESSAGES),
  memories: boundedList(memory, MAX_MEMORIES),
});

const sendInput = z.object({
  text: filledText(MAX_SEND_LENGTH),
  surface: sharedSurface,
});

/** What the page tells of itself beside a message. In its place, null means that the user shares no page. */
export type CopilotSurface = z.infer<typeof surface>;

/** Something that was read for a reply. */
export type CopilotRead = z.infer<typeof read>;

/** Something that was saved during a reply and waits for the user's review. */
export type CopilotArtifact = DraftArtifact;

export type CopilotMessage = z.infer<typeof message>;

/** A preference that the user asked the assistant to remember. */
type CopilotMemory = z.infer<typeof memory>;

export type CopilotSendInput = z.infer<typeof sendInput>;

/** Each has a text, `sefa.errors.CODE`. */
export const COPILOT_ERROR_CODES = [
  "access",
  "authentication",
  "busy",
  "model",
  "modelConfiguration",
  "policy",
  "rateLimit",
  "runtime",
  "storage",
  "timeout",
  "unavailable",
] as const;

export type CopilotErrorCode = (typeof COPILOT_ERROR_CODES)[number];

export interface CopilotSnapshot {
  version: 1;
  /** The oldest first. */
  messages: CopilotMessage[];
  memories: CopilotMemory[];
  /** Whether a reply is on its way. */
  busy: boolean;
  /** How the last send, or reading the stored conversation, failed. */
  error: CopilotErrorCode | null;
}

/** Whether the keys were found; never the keys. */
export interface CopilotCredentials {
  provider: string | null;
  model: string | null;
  sefa: "missing" | "available" | "engine-managed";
  /** The judgment service's. */
  ziv: "available" | "missing";
}

export interface CopilotSetup {
  error: "unavailable" | "runtime" | "authentication" | null;
  credentials: CopilotCredentials;
}

export const isCopilotRead = accepts(read);
export const isCopilotArtifact = accepts(artifact);
export const isCopilotSend = accepts(sendInput);
/** Of a stored conversation. */
export const isCopilotConversation = accepts(conversation);
