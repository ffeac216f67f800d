// @vitest-environment happy-dom

import { TravelOperationalPage } from "@renderer/pages/travel/travel-operational-page";
import { travelModel } from "@test/support/records/record-model";
import { RECORD_WORKSPACE, tripRecord } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { act, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { ok, refused, scriptRecords } from "../records/scripted-bridge";

test("an outage leaves the section of a trip on screen, a refusal takes it away", async () => {
  const trip = tripRecord();
  const reply = ok({ protocol: "zol-desktop/1" as const, ...RECORD_WORKSPACE, record: trip, checkedAt: 1 });
  const record = vi.fn(async () => reply);
  const model = { ...travelModel(), queries: [] };
  const { change } = scriptRecords(model, [], { record });
  await act(async () =>
    renderWithTexts(
      <TravelOperationalPage
        workspaceId="ws"
        title="People"
        model={model}
        operational={{ format: "travel-section/1", section: "people", reference: trip.reference }}
      />,
    ),
  );
  const section = screen.getByText(/^This section needs updated travel services/);

  record.mockResolvedValue(refused("offline") as never);
  await change("content");
  screen.getByText(/^The record service is offline/);
  expect(section.isConnected).toBe(true);
  expect(section.closest("[hidden]")).toBeNull();

  record.mockResolvedValue(refused("access-denied") as never);
  await change("content");
  expect(section.isConnected).toBe(false);
});
