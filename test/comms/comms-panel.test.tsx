// @vitest-environment happy-dom

import { CommsPanel } from "@renderer/comms/comms-panel";
import { useAppStore } from "@renderer/store/app-store";
import type { CommsRequest } from "@shared/comms/comms-request";
import { COMMS_REFUSALS } from "@shared/comms/refusals";
import { createEmitter } from "@shared/util/emitter";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, screen } from "@testing-library/react";
import { StrictMode } from "react";
import { expect, test, vi } from "vitest";

/**
 * Puts a desktop bridge on the global object, where the given function answers the comms requests.
 * The emitter returned stands behind zol.onChanged, so a test can announce a change with emit(id,
 * reason).
 */
function stubBridge(request: (input: CommsRequest) => Promise<object>) {
  const connections = createEmitter<[id: string, reason: string]>();
  vi.stubGlobal("oruDesktop", { comms: { request }, zol: { onChanged: connections.on } });
  return connections;
}

/**
 * Sets the store directly, without the bridge. "mine" becomes a record with the path "/mine", and
 * the cast covers the fields left out.
 */
const activate = (id: string) =>
  useAppStore.setState({ activeWorkspace: { id, name: id, path: `/${id}` } as WorkspaceRecord });

test("another workspace sees nothing of what the one before has read or still asks for", async () => {
  activate("mine");
  // Requests for conversations wait here in the order they were made, so the test decides when
  // each is answered. Other kinds get an empty object at once.
  const waiting: ((reply: object) => void)[] = [];
  const conversations = (name: string) => ({ items: [{ id: name, channel: "sms", name }] });
  const connections = stubBridge(({ kind }) =>
    kind === "conversations" ? new Promise((resolve) => waiting.push(resolve)) : Promise.resolve({}),
  );
  await act(async () => renderWithTexts(<CommsPanel />));
  await act(async () => screen.getByRole("button", { name: "Conversations" }).click());
  await act(async () => waiting[0]!(conversations("Ben")));
  screen.getByText("Ben");

  // A change in the active workspace makes the panel ask a second time. That request stays open
  // across the switch to "other".
  await act(async () => connections.emit("mine", "connection"));
  expect(waiting).toHaveLength(2);
  await act(async () => activate("other"));
  expect(screen.queryByText("Ben")).toBeNull();
  // This late answer belongs to "mine", so it must not appear under "other". The request made for
  // "other" is the third, waiting[2].
  await act(async () => waiting[1]!(conversations("Ben")));
  expect(screen.queryByText("Ben")).toBeNull();
  await act(async () => waiting[2]!(conversations("Carla")));
  screen.getByText("Carla");
});

test("who may not see the messages learns why, and where they can", async () => {
  stubBridge(() => Promise.reject(new Error(COMMS_REFUSALS.otherAccount)));
  const connection = (accountId: string) => ({ binding: { accountId }, availability: "connected" });
  const setActive = vi.fn(async () => Promise.reject(new Error("Not here")));
  Object.assign(oruDesktop, {
    workspace: { setActive },
    hosted: {
      onChanged: () => () => {},
      status: async () => ({ ok: true, value: null }),
      origin: async () => ({ ok: true, value: "https://service.example" }),
      pending: async () => ({ ok: true, value: [] }),
      // The first four letters serve as the account id: "bens" and "bens too" share "bens", while
      // "adas" has its own. So "adas" is the one workspace of another account, and the one to be
      // offered.
      catalog: async () => ({
        ok: true,
        value: ["bens", "bens too", "adas"].map((workspaceId) => ({
          workspaceId,
          connection: connection(workspaceId.slice(0, 4)),
        })),
      }),
    },
  });
  activate("bens");
  useAppStore.setState({
    workspaces: ["bens", "bens too", "adas"].map((id) => ({ id, name: id }) as WorkspaceRecord),
  });
  await act(async () => renderWithTexts(<CommsPanel />));
  // The text content joins the message and the button's label with no space between them.
  expect(screen.getByRole("alert").textContent).toBe(
    "Private Comms belongs to another Oru account on this computerOpen adas",
  );
  for (const section of ["Conversations", "People", "Projects & topics"]) {
    await act(async () => screen.getByRole("button", { name: section }).click());
    // A refused reader sees no counts, no empty-list text and no hints about the tool, because
    // these would suggest that the messages had been read.
    expect(document.body.textContent).not.toMatch(/\d|Nothing in this view|Check the local|Brief preview/);
  }
  await act(async () => screen.getByRole("button", { name: "Open adas" }).click());
  expect(setActive).toHaveBeenCalledWith("adas");
});

test("another area can open the view on people, once", async () => {
  stubBridge(async () => ({}));
  // The cleanup gives each call a fresh panel. StrictMode runs effects twice on mounting, so a
  // landing that is used up by the first run must still hold in the second.
  const open = async () => {
    cleanup();
    await act(async () =>
      renderWithTexts(
        <StrictMode>
          <CommsPanel />
        </StrictMode>,
      ),
    );
    return screen.getAllByRole("button", { current: "page" }).map(({ textContent }) => textContent);
  };
  useAppStore.setState({ commsLanding: "people" });
  expect(await open()).toEqual(["People"]);
  // Opening puts the landing back to "attention", which is why the second panel starts there.
  expect(useAppStore.getState().commsLanding).toBe("attention");
  expect(await open()).toEqual(["Needs attention"]);
});
