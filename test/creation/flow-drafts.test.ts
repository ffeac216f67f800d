/*
 * Checks two steps behind resuming unfinished work: merging autosaved drafts with submitted
 * requests into one ordered list, and reducing a draft to the few facts that identify it. Inputs
 * come from one small helper, and results are compared as plain data. Nothing is rendered, and no
 * state passes between the tests.
 */
import { flowDraftContext, resumableFlowEntries } from "@renderer/creation/flow/flow-drafts";
import type { CreateFlowInput, FlowDraft } from "@shared/records/zol-create-flow";
import { workspaceBlueprint } from "@test/support/records/blueprint";
import { createFlowInput } from "@test/support/records/create-flow-input";
import { entityOf, refField } from "@test/support/records/record-model";
import { expect, test } from "vitest";

const draft = (requestId: string, updatedAt: number, fields: Partial<CreateFlowInput> = {}): FlowDraft => ({
  input: createFlowInput({ requestId, ...fields }),
  step: 2,
  updatedAt,
});

test("a submitted request stands above all drafts, and above its own last autosave", () => {
  const { input } = draft("sent", 0, { values: { client_id: "as-sent" } });
  const entries = resumableFlowEntries(
    [draft("old", 1), draft("sent", 5), draft("new", 3), draft("old", 2)],
    [
      { input, saved: false },
      { input: { ...input, requestId: "saved" }, saved: true },
    ],
  );
  // The id "sent" is in both lists but gives one entry: status and values come from the request,
  // the time 5 from the draft. The id "saved" has no draft, so its time is 0. Of the two "old"
  // drafts only the later one, with time 2, remains.
  expect(entries.map((entry) => [entry.draft.input.requestId, entry.status, entry.draft.updatedAt])).toEqual([
    ["sent", "pending", 5],
    ["saved", "pages", 0],
    ["new", "draft", 3],
    ["old", "draft", 2],
  ]);
  expect(entries[0]!.draft).toMatchObject({ step: 0, input: { values: { client_id: "as-sent" } } });
});

test("a draft is known by its name, client, first destinations and dates", () => {
  const trip = entityOf("trip", { fields: { client_id: refField("client") }, titleField: "title" });
  const flow = workspaceBlueprint().creationFlows!.trip!;
  // Five of the six legs name a place. The first three become references, and the other 5 - 3 = 2
  // are only counted.
  const route = ["lisbon", "", "porto", "faro", "evora", "braga"].map((destinationId) => ({
    key: `leg-${destinationId}`,
    destinationId,
    start: "",
    end: "",
    notes: "",
  }));
  const values = { title: " Spring ", client_id: "rivera", start_date: "2027-05-01", end_date: "2027-05-01" };
  expect(flowDraftContext(draft("a", 1, { values, operations: { route } }), trip, flow)).toEqual({
    name: "Spring",
    references: [
      { entity: "client", recordId: "rivera" },
      ...["lisbon", "porto", "faro"].map((recordId) => ({ entity: "place", recordId })),
    ],
    moreDestinations: 2,
    dates: ["2027-05-01"],
  });
  // A start date that isn't a date is dropped, and a missing route counts as no destinations.
  const empty = draft("b", 1, { values: { start_date: "soon" }, operations: {} });
  expect(flowDraftContext(empty, trip, flow)).toEqual({
    name: "",
    references: [],
    moreDestinations: 0,
    dates: [],
  });
});
