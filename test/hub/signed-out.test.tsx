// @vitest-environment happy-dom

import { WorkspaceView } from "@renderer/hub/workspace-view";
import type { HostedAvailability } from "@shared/hosted/hosted-workspace";
import { ok, refused, scriptRecords } from "@test/records/scripted-bridge";
import { recordModel } from "@test/support/records/record-model";
import { renderWithTexts } from "@test/support/render";
import { act, screen, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";

test.each<[HostedAvailability, boolean]>([
  ["offline", true],
  ["disconnected", false],
])("without its records, a workspace that is %s offers to try again: %s", async (availability, offers) => {
  scriptRecords(recordModel([]), [], { model: async () => refused("offline") });
  const connection = { availability, binding: {}, workspaceName: "Harbour" };
  vi.stubGlobal("oruDesktop", {
    ...oruDesktop,
    hosted: { status: async () => ok(connection), onChanged: () => () => {} },
  });
  await act(async () =>
    renderWithTexts(<WorkspaceView workspaceId="ws" name="Harbour" configuration={false} />),
  );
  screen.getByRole("heading", { name: "Harbour" });
  if (offers) await screen.findByRole("button", { name: "Try again" });
  else await expect(screen.findByRole("button", { name: "Try again" })).rejects.toThrow();
});

test("a workspace that is offline from the start shows its sections, and offers no connection that it has", async () => {
  const model = recordModel([]);
  let last: typeof model | null = null;
  const records = scriptRecords(model, [], {
    model: async () => refused("offline"),
    lastModel: async () => ok(last),
  });
  const connection = { availability: "offline", binding: {}, workspaceName: "Harbour" };
  const hosted = { status: async () => ok(connection), onChanged: () => () => {} };
  vi.stubGlobal("oruDesktop", { ...oruDesktop, hosted });
  await act(async () =>
    renderWithTexts(<WorkspaceView workspaceId="ws" name="Harbour" configuration={false} />),
  );
  expect(screen.queryByText("Connect your business records")).toBeNull();
  screen.getByText("Your workspace");
  last = model;
  await records.change("content");
  await waitFor(() => expect(screen.queryByText("Your workspace")).toBeNull());
  screen.getByRole("button", { name: /Offline/ });
});

test("once its records can be read again, a workspace is no longer called offline", async () => {
  let isOut = true;
  const model = recordModel([]);
  const records = scriptRecords(model, [], { model: async () => (isOut ? refused("offline") : ok(model)) });
  const status = async () =>
    ok({ availability: isOut ? "offline" : "connected", binding: {}, workspaceName: "Harbour" });
  vi.stubGlobal("oruDesktop", { ...oruDesktop, hosted: { status, onChanged: () => () => {} } });
  await act(async () =>
    renderWithTexts(<WorkspaceView workspaceId="ws" name="Harbour" configuration={false} />),
  );
  screen.getByRole("button", { name: /Offline/ });
  isOut = false;
  await records.change("content");
  await screen.findByRole("button", { name: /Connected/ });
});
