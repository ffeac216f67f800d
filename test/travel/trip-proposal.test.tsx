// @vitest-environment happy-dom

import { LegSelect } from "@renderer/travel/plan/leg-select";
import { TripProposalDialog } from "@renderer/travel/plan/trip-proposal-dialog";
import type { TripProposalRequest } from "@shared/records/trip-proposal";
import { travelModel } from "@test/support/records/record-model";
import { tripOperationState } from "@test/support/records/trip-state";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { ok, refused, scriptRecords } from "../records/scripted-bridge";

test("a proposal whose answer was lost is asked for again as it was, also from another dialog", async () => {
  const initial = tripOperationState();
  const draftTripProposal = vi.fn(async (_id: string, _request: TripProposalRequest) => refused("offline"));
  scriptRecords(travelModel(), [], {
    draftTripProposal,
    operationRead: async () => ok({ ...initial, protocol: "zol-desktop/1" as const, revision: "99" }),
  });
  const open = (state = initial) =>
    renderWithTexts(<TripProposalDialog workspaceId="ws" name="Harbour" initial={state} close={() => {}} />);
  const press = (name: string) => act(async () => fireEvent.click(screen.getByRole("button", { name })));
  const sent = () => draftTripProposal.mock.calls.map(([, request]) => request);

  const first = open();
  await press("Draft client proposal");
  await press("Resume request");
  first.unmount();
  open({ ...initial, revision: "98" });
  await press("Draft client proposal");
  expect(sent()).toEqual([sent()[0], sent()[0], sent()[0]]);

  // It never arrived, and the plan has changed since: only now another one is asked for.
  draftTripProposal.mockImplementation(async () => refused("conflict"));
  await press("Resume request");
  expect(sent().at(-1)).toMatchObject({ revision: "98" });
  expect(sent().at(-1)?.requestId).not.toBe(sent()[0]?.requestId);
  await press("Draft client proposal");
  expect(sent().at(-1)).toMatchObject({ revision: "99" });
});

test("the first and the last leg of a journey that ends where it began are told apart", () => {
  const { observed, ...state } = tripOperationState();
  const route = ["Tokyo", "Kyoto", "Tokyo"].map((label, at) => ({
    id: `${at}`,
    label,
    start: null,
    end: null,
  }));
  renderWithTexts(
    <LegSelect state={{ ...state, observed: { ...observed, route } }} value="" onChange={() => {}} />,
  );
  const legs = [...screen.getByLabelText<HTMLSelectElement>("Route leg").options].map(({ text }) => text);
  expect(legs.slice(1)).toEqual(["Leg 1 · Tokyo", "Kyoto", "Leg 3 · Tokyo"]);
});
