// @vitest-environment happy-dom

import { TripPageWidgets } from "@renderer/record-widgets/trip/trip-page-widgets";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { defaultTripPagePresentation } from "@shared/records/page-layouts";
import type { TripPagePresentation } from "@shared/records/page-presentations";
import { changed } from "@test/support/records/changed";
import { travelModel } from "@test/support/records/record-model";
import { RECORD_WORKSPACE, tripRecord } from "@test/support/records/records";
import { tripOperationState } from "@test/support/records/trip-state";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { ok, refused, rowsReply, scriptRecords } from "../records/scripted-bridge";

const RECORD = tripRecord();
const PAGE = {
  id: "trip",
  title: "Our page",
  trashRootId: null,
  recordBinding: RECORD.reference,
} as ContentPage;
const SNAPSHOT = { workspaceId: "ws", pages: [PAGE], items: [] } as unknown as ContentSnapshot;
const section = (text: string) => ({ label: text || "Empty", text });
const BRIEF = {
  kind: "brief" as const,
  reference: RECORD.reference,
  ...RECORD_WORKSPACE,
  revision: "1",
  canManageDefaults: false,
  data: { sections: [" ", "Pace", "Food", "Sleep", "Budget"].map(section) },
};

async function show(presentation: Partial<TripPagePresentation> = {}) {
  const model = changed(travelModel(), "entities.1.brief", true);
  const record = vi.fn(async () =>
    ok({ protocol: "zol-desktop/1" as const, ...RECORD_WORKSPACE, record: RECORD, checkedAt: 1 }),
  );
  const operationRead = vi.fn(async (_: string, { kind }: { kind: string }) =>
    ok(kind === "trip" ? tripOperationState() : BRIEF),
  );
  const bridge = scriptRecords(model, [], {
    record,
    operationRead: operationRead as never,
    query: vi.fn(async () => rowsReply([])),
  });
  const layout = { ...defaultTripPagePresentation(), ...presentation };
  await act(async () =>
    renderWithTexts(
      <TripPageWidgets
        snapshot={SNAPSHOT}
        page={PAGE}
        reference={RECORD.reference}
        model={model}
        presentation={layout}
        selectPage={() => {}}
      />,
    ),
  );
  const headings = () => screen.getAllByRole("heading").map(({ textContent }) => textContent);
  return { ...bridge, record, operationRead, headings };
}

test("the widgets of the layout share one read of the trip and one of its state", async () => {
  const { record, operationRead, headings } = await show();
  expect(headings()).toEqual([
    "Lisbon",
    "The route",
    "Moments along the way",
    "Booking progress",
    "What matters on this trip",
    "People",
    "Notes & documents",
    "Fees & contract",
  ]);
  expect(record).toHaveBeenCalledTimes(1);
  expect(operationRead.mock.calls.map(([, { kind }]) => kind)).toEqual(["trip", "brief"]);
  expect(screen.getAllByRole("term").map(({ textContent }) => textContent)).toEqual([
    "Pace",
    "Food",
    "Sleep",
  ]);
  // Without travel operations and a blueprint there is nothing to tell or to arrange.
  expect(screen.queryByRole("button", { name: "Trip page template" })).toBeNull();
  cleanup();

  const short = await show({ widgets: [{ kind: "documents", span: "full" }] });
  expect(short.headings()).toEqual(["Notes & documents"]);
});

test("offline it goes on showing the trip; after any other failure it says what is missing", async () => {
  const { operationRead, record, change } = await show();
  operationRead.mockResolvedValue(refused("offline") as never);
  await change("content");
  screen.getByText("Version 1 · Current plan");

  operationRead.mockResolvedValue(refused("unavailable") as never);
  record.mockResolvedValue(refused("access-denied") as never);
  await change("content");
  expect(screen.getAllByText("Trip information is unavailable.")).toHaveLength(3);
  screen.getByRole("heading", { level: 1, name: "Our page" });
  screen.getByText("A journey for your travelers");
  screen.getByText("Dates to be planned");
  screen.getByRole("button", { name: "Plan the route" });
  screen.getByText("Open trip details to view the brief.");
  screen.getByText("Open travelers & team to manage the people on this trip.");

  const reads = () => [record.mock.calls.length, operationRead.mock.calls.length];
  const [records = 0, states = 0] = reads();
  await act(async () => fireEvent.click(screen.getByRole("button", { name: "Refresh" })));
  expect(reads()).toEqual([records + 1, states + 1]);
});
