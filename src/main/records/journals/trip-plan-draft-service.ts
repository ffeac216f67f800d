/*
 * Sends an agent's draft as a command through the operation service and accepts the answer only if
 * it shows a draft order for the same trip. The result pairs an artifact that points to this order
 * with the order itself, marked as needing review.
 */
import { zolIdentity } from "@shared/content/workspace-references";
import { tripPlanCommand, validTripPlanDraft } from "@shared/records/trip-plan-draft";
import { ensure } from "../zol-read-error";
import type { ZolOperationService } from "./zol-operation-service";

/**
 * A reason of 300 characters gives a title of its first 240.
 */
const MAX_TITLE_LENGTH = 240;

/** Takes an agent's changes to a trip's plan. They wait in a draft order until a person has approved them. */
export function createTripPlanDraftService({ operation }: Pick<ZolOperationService, "operation">) {
  return {
    async save(workspaceId: string, draft: unknown) {
      ensure(validTripPlanDraft(draft));
      const { requestId, reference, values } = draft;
      const state = await operation(workspaceId, tripPlanCommand(draft));
      ensure(state.kind === "trip" && zolIdentity(state.reference) === zolIdentity(reference));

      const order = state.data.orders.find(({ status }) => status === "draft");
      // An order counts as waiting only without approval and tasks, and with at least one change.
      ensure(order !== undefined && !order.approval && order.tasks.length === 0 && order.changes.length > 0);
      const { itemId } = values;
      // A draft that names an item must find that item among the order's changes.
      ensure(itemId === undefined || order.changes.some(({ id }) => id === itemId));

      const { revision, modelDigest } = state;
      return {
        artifact: {
          kind: "trip-plan" as const,
          id: order.id,
          workspaceId,
          title: order.reason.slice(0, MAX_TITLE_LENGTH),
          reference,
        },
        value: {
          requestId,
          reference,
          revision,
          modelDigest,
          order,
          canonicalMutation: false,
          requiresReview: true,
        },
      };
    },
  };
}

export type TripPlanDraftService = ReturnType<typeof createTripPlanDraftService>;
