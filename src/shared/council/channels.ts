/*
 * Declares the council's IPC requests and its progress event, with schemas for the two requests
 * that carry a payload. A run names its members and consensus mode; an arbiter call either merges
 * the consultants' plans or revises one plan by feedback. Both share a timeout rule that mends bad
 * values, whereas a blank request or an unknown kind is refused with a message.
 */
import { event, request } from "@shared/ipc/declare";
import { isObject, isString } from "@shared/util/guards";
import { z } from "zod";
import { CONSENSUS_MODES, COUNCIL_AGENT_IDS, clampTimeoutSeconds } from "./council-config";
import type { ArbiterRequest, ConsultantResult, CouncilProgress, DetectedAgent } from "./types";

/**
 * The same message serves for a value that is no string and for one of whitespace alone; text that
 * passes is not trimmed.
 */
const nonBlank = (error: string) => z.string({ error }).regex(/\S/, { error });

/**
 * Never refuses a payload: "abc" fails the coercion, is caught as undefined and becomes the
 * default of 240, while "5" is read as 5 and raised to the minimum of 10.
 */
const timeoutSeconds = z.coerce.number().optional().catch(undefined).transform(clampTimeoutSeconds);

/** Whose folder the tools read; by default the active one's. */
const workspaceId = z.string().optional();

const badMembers = { error: "Council run members must be a non-empty list of known agents" };

const runPayload = z.object(
  {
    request: nonBlank("Council run request must be a non-empty string"),
    members: z.array(z.enum(COUNCIL_AGENT_IDS, badMembers), badMembers).min(1, badMembers),
    consensusMode: z.enum(CONSENSUS_MODES, {
      error: 'Council run consensusMode must be "arbiter" or "debate"',
    }),
    timeoutSeconds,
    workspaceId,
  },
  { error: "Council run payload must be an object" },
);

/**
 * Further keys of an entry are stripped, so a merge gets just these three.
 */
const contribution = z.object({
  id: z.enum(COUNCIL_AGENT_IDS),
  status: z.literal("contributed"),
  plan: z.string(),
});

/** Only contributions matter to a merge; any other entry, well-formed or not, is dropped. */
const contributions = z
  .array(z.unknown(), { error: "Council arbiter merge requires a results array" })
  .transform((entries) => entries.flatMap((entry) => contribution.safeParse(entry).data ?? []));

/**
 * A plain string is enough for the request here, because arbiterPayload has refused blank ones
 * before it pipes the payload in.
 */
const arbiterStep = z.discriminatedUnion(
  "kind",
  [
    z.object({
      kind: z.literal("merge"),
      request: z.string(),
      results: contributions,
      timeoutSeconds,
      workspaceId,
    }),
    z.object({
      kind: z.literal("revise"),
      request: z.string(),
      plan: nonBlank("Council arbiter revise requires a non-empty plan"),
      feedback: nonBlank("Council arbiter revise requires non-empty feedback"),
      timeoutSeconds,
      workspaceId,
    }),
  ],
  { error: 'Council arbiter kind must be "merge" or "revise"' },
);

// The request is checked before the kind.
const arbiterPayload = z
  .custom<ArbiterRequest>(isObject, { error: "Council arbiter payload must be an object", abort: true })
  .refine((payload) => isString(payload.request) && payload.request.trim() !== "", {
    error: "Council arbiter request must be a non-empty string",
  })
  .transform((payload): unknown => payload)
  .pipe(arbiterStep);

export const councilChannels = {
  detect: request("council:detect").returns<{ agents: DetectedAgent[] }>(),
  runConsultants: request("council:run-consultants", runPayload).returns<{ results: ConsultantResult[] }>(),
  arbiter: request("council:arbiter", arbiterPayload).returns<{ plan: string }>(),
  /** Ends every tool that still works for the council. */
  cancel: request("council:cancel").returns<void>(),
  onProgress: event("event:council-progress").carries<CouncilProgress>(),
};
