import type { ChangeDrafting } from "@main/changes/change-proposal-service";
import type { ZolReadService } from "@main/records/client/zol-read-service";
import type { TripPlanDraftService } from "@main/records/journals/trip-plan-draft-service";
import type { DraftArtifact, DraftOperationName } from "@shared/assistant/workspace-drafts";
import { validProposalInput } from "@shared/changes/change-proposals";
import { validCommsInput } from "@shared/changes/comms-drafts";
import { validSchemaInput } from "@shared/records/schema-proposals";
import { validTripPlanDraft } from "@shared/records/trip-plan-draft";
import { recordOf } from "@shared/util/loose";
import { accepts, requestId } from "@shared/util/shapes";
import * as z from "zod/mini";

/** What drafts are saved with. None of it is given more than an agent may do. */
export interface DraftServices {
  changes: ChangeDrafting;
  tripPlans: TripPlanDraftService;
  records: Pick<ZolReadService, "schema">;
}

export interface DraftOperation {
  accepts(input: unknown): boolean;
  /** Tells an agent whose input was refused what to do. */
  hint: string;
  /** The same for what was refused only as it was worked out, by the code of the refusal. */
  refusals?: Record<string, string>;
  /** Whether a service keeps the draft, which therefore gets there before the user has seen it. */
  isSent?: true;
  run(
    services: DraftServices,
    workspaceId: string,
    input: unknown,
    /** Whether the agent has read something that is the user's alone. */
    isPrivate: boolean,
  ): Promise<{ value: object; artifact?: DraftArtifact; tellsPersonal?: boolean }>;
}

const CHANGE_HINT =
  "Use the tool schema exactly. Group id, title, dependsOn and changes are required. IDs contain letters, digits, underscore or hyphen. Omit optional IDs and revisions instead of supplying null or zero. Drafts cannot contain status, approval or execution fields.";
const CHANGE_REFUSALS = {
  conflict:
    "Something has changed since you read it: read it again, and use its revision of now. Or a record would get a second page of its own: leave out reference, and the page will be one among the others.",
  invalid:
    "A page can be put only under one that exists, or under the pageId of one that an earlier change of the same group creates. Records can be created and changed only in the fields that workspace_schema lists as creation and editing of their entity. Where it lists none, they can only be read: tell the user that they have to make this change themselves.",
};
const TRIP_PLAN_HINT =
  "Read workspace_view kind trip first. Copy reference, modelDigest and numeric-string revision exactly. Choose propose, add-item or remove-item and use only its schema fields. Include workStart and workEnd as dates or null; never supply status or approval. Preserve a requestId and identical payload on an uncertain retry.";
const SCHEMA_HINT =
  "Read workspace_model_state first. Supply its current version as baseVersion and send the entire tables, fields and backfills proposal. To revise, include the proposal ID and its current revision. Never supply SQL, approval, status or execution fields.";

/**
 * Everything that an agent may do besides reading. It all waits for the user's review: nothing here approves, applies,
 * discards or sends, and nothing ever may.
 */
export const DRAFT_OPERATIONS: Record<DraftOperationName, DraftOperation> = {
  proposal: {
    accepts: validProposalInput,
    hint: CHANGE_HINT,
    refusals: CHANGE_REFUSALS,
    async run({ changes }, workspaceId, input, isPrivate) {
      const value = await changes.prepare(workspaceId, input, isPrivate);
      const { id, title } = value;
      return { value, artifact: { kind: "proposal", id, workspaceId, title } };
    },
  },
  status: {
    accepts: accepts(z.strictObject({ id: requestId })),
    hint: CHANGE_HINT,
    async run({ changes }, workspaceId, input) {
      const value = await changes.read(workspaceId, recordOf(input).id);
      // Drafted with something personal in mind, and seen by no service yet.
      return { value, tellsPersonal: value.status === "unsent" };
    },
  },
  comms: {
    accepts: validCommsInput,
    hint: CHANGE_HINT,
    async run({ changes }, workspaceId, input, isPrivate) {
      const value = await changes.commsSave(workspaceId, input, "assistant", isPrivate);
      const { id, subject } = value;
      return { value, artifact: { kind: "comms", id, workspaceId, title: subject } };
    },
  },
  "comms-list": {
    accepts: accepts(z.strictObject({})),
    hint: CHANGE_HINT,
    async run({ changes }, workspaceId) {
      const value = await changes.commsList(workspaceId);
      // What the user has written into one is theirs, whatever she had read for it. One that they found ready is still hers.
      return { value, tellsPersonal: value.some((draft) => draft.personal || draft.savedBy !== "assistant") };
    },
  },
  "trip-plan": {
    accepts: validTripPlanDraft,
    hint: TRIP_PLAN_HINT,
    refusals: { conflict: TRIP_PLAN_HINT, invalid: TRIP_PLAN_HINT },
    isSent: true,
    run: ({ tripPlans }, workspaceId, input) => tripPlans.save(workspaceId, input),
  },
  "schema-state": {
    accepts: (input) => validSchemaInput("state", input),
    hint: SCHEMA_HINT,
    run: async ({ records }, workspaceId, input) => ({
      value: await records.schema(workspaceId, "state", input),
    }),
  },
  "schema-propose": {
    accepts: (input) => validSchemaInput("prepare", input),
    hint: SCHEMA_HINT,
    isSent: true,
    async run({ records }, workspaceId, input) {
      const value = await records.schema(workspaceId, "prepare", input);
      const { id, title } = value;
      return { value, artifact: { kind: "schema-proposal", id, workspaceId, title } };
    },
  },
};
