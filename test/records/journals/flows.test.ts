/*
 * Follows a trip flow from draft to submission and on to its pages. Drafts are identified by
 * requestId and ordered by updatedAt, and they move between the open list, the bin and the pending
 * submissions, which flows.state shows side by side. openFlows binds the actions of one page to
 * the scope read at its opening, so the tests can also act with a scope that has become outdated.
 * Late saves, repeated moves and retries are played through because each of them may arrive after
 * the draft has moved on.
 */
import { WorkspaceContentError } from "@main/content/content-error";
import type { FlowDraft } from "@shared/records/zol-create-flow";
import { expect, test, vi } from "vitest";
import { type Host, openPractice } from "./practice";
import { newTrip, WRITES } from "./writes";

const { path } = WRITES.flow;

/** Speaks for the page, with the scope that it read first. */
async function openFlows(host: Host) {
  // The scope must be read before anything is saved, since each later call sends it along. It is
  // deliberately not refreshed.
  const { scope } = await host.flows.state("w");
  const trip = await newTrip(host, "template");
  return {
    draft: (requestId: string, updatedAt = 1): FlowDraft => ({
      input: { ...trip, requestId },
      step: 0,
      updatedAt,
    }),
    save: (draft: FlowDraft) => host.flows.saveDraft("w", { scope, draft }),
    move: (draft: FlowDraft, deleted: boolean) => host.flows.setDraftDeleted("w", { scope, draft, deleted }),
    submit: ({ input }: FlowDraft) => host.flows.create("w", { scope, input }),
  };
}

test("Drafts survive the host, and go to the bin and back", async () => {
  const practice = await openPractice();
  const { draft, save, move, submit } = await openFlows(practice.start());
  await save(draft("a", 1));
  await save(draft("b", 2));
  // Both saves are under way at once. The one with updatedAt 4 has to remain, whichever is written
  // first.
  await Promise.all([save(draft("a", 3)), save(draft("a", 4))]);
  const { flows } = practice.start();
  expect(await flows.state("w")).toMatchObject({ drafts: [draft("a", 4), draft("b", 2)], deleted: [] });

  // The stored draft has updatedAt 4, so a page that still shows version 3 may not bin it.
  await expect(move(draft("a", 3), true)).rejects.toThrow("conflict");
  const binned = { drafts: [draft("b", 2)], deleted: [draft("a", 4)] };
  expect(await move(draft("a", 4), true)).toMatchObject(binned);
  // Binning the same version twice gives the same result, so a repeated call does no harm.
  expect(await move(draft("a", 4), true)).toMatchObject(binned);
  // A save that arrives after the binning neither revives the draft nor changes it: the bin still
  // holds version 4, not 5.
  await save(draft("a", 5));
  expect(await flows.state("w")).toMatchObject(binned);
  // A draft in the bin cannot be submitted. It has to be restored first, as the next step does.
  await expect(submit(draft("a", 4))).rejects.toMatchObject({ code: "conflict" });
  expect(await move(draft("a", 4), false)).toMatchObject({ drafts: [draft("a", 4), draft("b", 2)] });
});

test("Thirty drafts are enough", async () => {
  const practice = await openPractice();
  const { draft, save, move } = await openFlows(practice.start());
  await save(draft("binned"));
  await move(draft("binned"), true);
  // The binned draft does not count towards the limit, so thirty more still fit. After that both a
  // new draft and the return from the bin are refused.
  for (let index = 0; index < 30; index++) await save(draft(`draft-${index}`));
  await expect(save(draft("one-more"))).rejects.toThrow("storage");
  await expect(move(draft("binned"), false)).rejects.toThrow("storage");
  // Saving a newer version of a draft that is already there takes no further place and works even
  // at the limit.
  await save(draft("draft-0", 2));
});

test("Records whose pages failed get them later, from the blueprint of their submission", async () => {
  const practice = await openPractice();
  const host = practice.start();
  const { draft, save, move, submit } = await openFlows(host);
  const trip = draft("trip");
  await save(trip);
  const store = await host.storeOf("w");
  // The records are created and only their pages fail, so the submission succeeds with pageSetup
  // "retry" instead of rejecting.
  vi.spyOn(store, "provisionRecordPages").mockRejectedValueOnce(new WorkspaceContentError("storage"));
  expect(await submit(trip)).toMatchObject({ pageId: null, pageSetup: "retry" });
  const saved = { drafts: [], pending: [{ input: trip.input, saved: true }] };
  expect(await host.flows.state("w")).toMatchObject(saved);
  // Once its records are saved, the flow can no longer be binned as if it were a draft.
  await expect(move(trip, true)).rejects.toThrow("conflict");

  // The model loses its blueprint before the retry. The "Itinerary" page can still be made, so the
  // blueprint must have been kept with the submission.
  await practice.service.set({ model: { blueprint: null } });
  const { pageId, pageSetup } = await submit(trip);
  expect(pageSetup).toBe("complete");
  expect(await host.pages()).toContainEqual(
    expect.objectContaining({ parentId: pageId, title: "Itinerary" }),
  );
  // The retry set up pages without sending the flow to the service a second time.
  expect((await practice.service.log()).filter((request) => request.path.endsWith(path))).toHaveLength(1);

  // A late save from the page does not bring a completed flow back as a draft.
  await save(trip);
  expect(await host.flows.state("w")).toMatchObject({ drafts: [], deleted: [], pending: [] });
});

test("A flow filled in against another blueprint or connection is not submitted", async () => {
  const practice = await openPractice();
  const host = practice.start();
  const { draft, save, submit } = await openFlows(host);
  // The trip input was made before the model was renamed, so it no longer matches. Nothing is
  // journaled, and the refusal is not definitive.
  await practice.service.set({ model: { label: "Renamed" } });
  await expect(submit(draft("trip"))).rejects.toMatchObject({ code: "model-changed", definitive: false });
  expect(await host.flows.state("w")).toMatchObject({ pending: [] });

  // Invalidating the client makes the scope from the opening outdated. Saving is refused too, so a
  // draft cannot end up with another connection.
  host.client.invalidate("w");
  await expect(submit(draft("trip"))).rejects.toThrow("disconnected");
  await expect(save(draft("trip"))).rejects.toThrow("disconnected");
  expect((await practice.service.log()).filter((request) => request.path.endsWith(path))).toEqual([]);
});
