// @vitest-environment happy-dom

import { SchemaProposalArtifact } from "@renderer/data-model/schema-proposal-artifact";
import type { IpcResult } from "@shared/ipc/ipc-result";
import type { SchemaProposal, SchemaState } from "@shared/records/schema-proposals";
import { createEmitter } from "@shared/util/emitter";
import { DIGEST } from "@test/support/records/records";
import { schemaProposal, schemaState } from "@test/support/records/schema";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";

const button = (name: string | RegExp) => screen.getByRole<HTMLButtonElement>("button", { name });
const press = (name: string | RegExp) => act(async () => fireEvent.click(button(name)));

/** The review, opened from the assistant's answer. The host gives one answer after the other. */
async function openReview(state: SchemaState, answers: IpcResult<SchemaProposal>[] = []) {
  // Review, apply and discard take from one queue, so answers must be listed in the order of the
  // presses. Once it is empty a call rejects, which plays a host that is gone. Reading the state
  // doesn't use the queue.
  const answer = async () => answers.shift() ?? Promise.reject(new Error("gone"));
  const zol = {
    schemaState: vi.fn(async () => ({ ok: true, value: state })),
    schemaReview: vi.fn(answer),
    schemaApply: vi.fn(answer),
    schemaDiscard: vi.fn(answer),
    onChanged: createEmitter().on,
    onSchemaChanged: createEmitter().on,
  };
  // The bridge must be in place before the component renders and asks it for the state.
  vi.stubGlobal("oruDesktop", { system: { platform: "linux" }, zol });
  const artifact = { kind: "schema-proposal", id: "p", workspaceId: "ws", title: "Moods" } as const;
  await act(async () => renderWithTexts(<SchemaProposalArtifact artifact={artifact} />));
  await press("Review model proposal");
  return zol;
}

test("after a failure only another look at the data allows the approval", async () => {
  const proposal = schemaProposal();
  const { baseVersion } = proposal;
  const state = { ...schemaState(), proposal };
  // The model is at the version that the proposal was made for, so the proposal isn't outdated and
  // publishing gives the next version.
  state.current.version = baseVersion;
  const version = baseVersion + 1;
  const receipt = { version, digest: DIGEST, at: "today", backfills: [] };
  // The answers belong to the first approval, the data check and the second approval, in that
  // order. The refresh between them reads the state instead.
  const zol = await openReview(state, [
    { ok: false, error: "schema-data-changed" },
    { ok: true, value: proposal },
    { ok: true, value: { ...proposal, status: "applied", receipt } },
  ]);
  const approve = `Approve & publish v${version}`;

  await press(approve);
  expect(screen.getByRole("alert").textContent).toMatch(/check the data impact again/);
  expect(button(approve).disabled).toBe(true);
  await press("Refresh proposal");
  // Reading the proposal again isn't enough: the approval stays locked until the data impact is
  // checked.
  expect(button(approve).disabled).toBe(true);
  await press("Check data impact");
  await press(approve);
  const { id, revision, digest, review } = proposal;
  // The approval names the proposal's revision and digest and also the digest of the review, so it
  // covers exactly the data impact that was shown.
  expect(zol.schemaApply).toHaveBeenLastCalledWith("ws", {
    id,
    revision,
    digest,
    reviewDigest: review!.digest,
  });
  // The state that was read again is still the old one.
  expect(screen.getByText(new RegExp(`^Published as v${version}\\.`))).toBeTruthy();
  await press("Close review");
  expect(screen.queryByRole("dialog")).toBeNull();
});

test("a proposal for an older model can only be discarded", async () => {
  const proposal = schemaProposal();
  const state = { ...schemaState(), proposal };
  // The model has moved one version past the proposal's base, which rules out both the check and
  // the approval.
  state.current.version = proposal.baseVersion + 1;
  // No answers are given, so the discard below rejects and its outcome stays unknown to the user.
  const zol = await openReview(state);
  expect(button("Check data impact").disabled).toBe(true);
  expect(button(/^Approve/).disabled).toBe(true);
  await press("Discard proposal");
  expect(zol.schemaDiscard).toHaveBeenCalledOnce();
  expect(screen.getAllByRole("alert").at(-1)!.textContent).toMatch(/^The result could not be confirmed\./);
});
