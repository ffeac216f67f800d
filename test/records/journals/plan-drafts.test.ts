/*
 * Saves an agent's proposal for a trip as a draft order and checks that the plan versions stay
 * unchanged. The trip is read first, because the draft must carry the revision and model digest it
 * is based on. A second service with a prepared reply then shows that an answer is examined as
 * well, not just the request.
 */
import { createTripPlanDraftService } from "@main/records/journals/trip-plan-draft-service";
import { ZolReadError } from "@main/records/zol-read-error";
import type { OperationReply } from "@shared/records/record-replies";
import { expect, test } from "vitest";
import { openPractice } from "./practice";

test("An agent's change to a trip waits for a person, and the approved plan stays as it is", async () => {
  const practice = await openPractice();
  const { client, planDrafts } = practice.start();
  const trip = { kind: "trip", reference: practice.service.reference("trip", "trip-japan") };
  const { revision, modelDigest, data: before } = await client.operationRead("w", trip);
  const draft = {
    requestId: "draft-1",
    modelDigest,
    reference: trip.reference,
    revision,
    action: "propose",
    values: {
      reason: "The later train is direct",
      workStart: null,
      workEnd: null,
      itemId: "item-train",
      date: "2030-05-01",
      time: "12:15",
    },
  };
  // The reply has two parts: an artifact that points to the draft order within the workspace,
  // titled with the reason given, and the value from the service with the order itself.
  const { artifact, value } = await planDrafts.save("w", draft);
  expect(artifact).toEqual({
    kind: "trip-plan",
    id: value.order.id,
    workspaceId: "w",
    title: draft.values.reason,
    reference: trip.reference,
  });
  expect(value).toMatchObject({
    requestId: "draft-1",
    order: { status: "draft", changes: [{ id: "item-train", after: { time: "12:15" } }] },
    canonicalMutation: false,
    requiresReview: true,
  });
  const { data: after } = await client.operationRead("w", trip);
  // Only the versions are compared, since the draft order itself may well appear in the trip data.
  expect(after).toMatchObject({ versions: Object(before).versions });

  // Everything but the action equals the draft that was just accepted, so the refusal is due to
  // "approve" alone.
  await expect(planDrafts.save("w", { ...draft, action: "approve" })).rejects.toThrow(ZolReadError);

  // The service answers that the change is being booked already.
  const state = await client.operationRead("w", trip);
  // A task is borrowed from the trip's first order and placed in the new one. The order still
  // calls itself a draft, so the task is what contradicts it.
  const [task] = Object(state.data).orders[0].tasks;
  const booked = { ...state, data: { ...state.data, orders: [{ ...value.order, tasks: [task] }] } };
  // The reply repeats the requestId of the draft, so it cannot be refused for belonging to another
  // request.
  const hasty = createTripPlanDraftService({
    operation: async () => ({ ...(booked as OperationReply), requestId: "draft-1" }),
  });
  await expect(hasty.save("w", draft)).rejects.toMatchObject({ code: "invalid" });
});
