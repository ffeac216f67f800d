/*
 * Checks which arguments sendOperation passes to the desktop bridge and what it returns when the
 * values can't be built. The state supplies the target and a default digest, the request supplies
 * the action and a function that makes the values, and a spy on the bridge records the calls.
 */
import { sendOperation } from "@renderer/records/operations/send-operation";
import type { OperationState } from "@shared/records/zol-operations";
import { recordReference } from "@test/support/records/records";
import { expect, test, vi } from "vitest";

test("an action names the state as it was seen, and isn't sent for an entry that can't be right", async () => {
  const operation = vi.fn();
  vi.stubGlobal("oruDesktop", { zol: { operation } });
  const target = { kind: "trip", reference: recordReference("trip", "1"), revision: "7" };
  const state = { ...target, modelDigest: "read", data: {} } as unknown as OperationState;
  const request = { requestId: "once", action: "add-item" } as const;

  await sendOperation("ws", state, { ...request, values: () => ({ name: "Dinner" }) });
  // A model given with the request wins over the state's own digest, so "filled" is sent and not
  // "read".
  await sendOperation("ws", state, { ...request, model: { modelDigest: "filled" }, values: () => ({}) });
  const refused = await sendOperation("ws", state, {
    ...request,
    values: () => {
      throw new RangeError("No such amount");
    },
  });
  // Three sends leave two calls: the RangeError came while the values were being built, before the
  // bridge was reached.
  expect(operation.mock.calls).toEqual([
    ["ws", { ...target, ...request, modelDigest: "read", values: { name: "Dinner" } }],
    ["ws", { ...target, ...request, modelDigest: "filled", values: {} }],
  ]);
  // The dialog lets the user correct it.
  expect(refused).toEqual({ ok: false, error: "invalid", definitive: true });
});
