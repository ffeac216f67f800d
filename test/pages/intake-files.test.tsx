// @vitest-environment happy-dom

import { IntakeFilesPanel } from "@renderer/pages/files/intake-files-panel";
import type { HostedBinding, HostedConnection } from "@shared/hosted/hosted-workspace";
import type { DocumentQuery } from "@shared/intake/channels";
import type { ZolDocument } from "@shared/records/zol-record";
import { createEmitter } from "@shared/util/emitter";
import { contentItem, contentSnapshot } from "@test/support/content";
import { hostedBinding } from "@test/support/fake-connections";
import { recordReference } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, fireEvent, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";

/**
 * The literal true keeps the type narrow enough to count as the successful side of a result.
 */
const ok = <Value,>(value: Value) => ({ ok: true as const, value });
/**
 * A subscription that never reports anything. It still returns a function, because whoever
 * subscribes expects one to unsubscribe with.
 */
const never = () => () => {};

const CONNECTED: HostedConnection = {
  binding: hostedBinding("store"),
  workspaceName: "Harbour",
  availability: "connected",
  storageAvailable: true,
  checkedAt: 1,
  capabilities: ["content:write"],
};

const documentOf = (id: string): ZolDocument => ({
  reference: recordReference("file", id),
  name: `${id}.pdf`,
  excerpt: "",
  links: [],
  audit: [],
  category: "receipt",
});

// The panel's pauses run on a fake clock, so a test decides when they are over.
beforeEach(() => void vi.useFakeTimers());
// The panel is unmounted while the fake clock still runs, so timers that it clears on the way out
// are cleared on the clock that set them.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

/**
 * Moves the clock on and lets promises settle between timers, all inside act, so the panel is
 * drawn with the answers when this returns. The default of 200 ms is taken to outlast the pause
 * after typing.
 */
const rest = (ms = 200) => act(() => vi.advanceTimersByTimeAsync(ms));
const press = (name: string) => fireEvent.click(screen.getByRole("button", { name }));
const search = (value: string) => fireEvent.change(screen.getByRole("searchbox"), { target: { value } });

/** 85 documents, each named by its place among them. */
async function openFiles(initial: HostedConnection | null, hosted?: HostedBinding) {
  // The status call reads this variable each time, so reconnect can swap the connection and the
  // panel learns of it by asking again after the event.
  let connection = initial;
  const connections = createEmitter<[string]>();
  // The last page is cut short: with offset 80 and limit 40 the length is min(40, 5) = 5, which
  // gives the documents "81" to "85".
  const documents = vi.fn(async (_id: string, { offset = 0, limit = 0 }: DocumentQuery) => {
    const ids = Array.from({ length: Math.min(limit, 85 - offset) }, (_, index) =>
      String(offset + index + 1),
    );
    return ok({ items: ids.map(documentOf), total: 85 });
  });
  // The bridge must be in place before the panel is drawn, since the panel may call it as soon as
  // it mounts.
  vi.stubGlobal("oruDesktop", {
    system: { platform: "linux" },
    hosted: { status: async () => ok(connection), onChanged: connections.on },
    content: {
      get: async () => ok(contentSnapshot({ items: [contentItem("Ferry.txt"), contentItem("scan.png")] })),
      read: async () => ok({ format: "file", body: "To Madalena at noon", diskBody: null, diskDigest: null }),
      history: async () => ok([]),
      backlinks: async () => ok({ items: [], incomplete: false }),
      onChanged: never,
    },
    intake: {
      documents,
      pageFiles: async () => ok([]),
      pending: async () => ok([]),
      // Answers "scan.png" whatever the query is. A search that lists this file has therefore used
      // the search by content and not only the names.
      privateSearch: async () => ok(["scan.png"]),
      onChanged: never,
    },
  });
  await act(async () => renderWithTexts(<IntakeFilesPanel workspaceId="ws" hosted={hosted} />));
  await rest();
  return {
    documents,
    // Replaces the whole connection: fields that aren't given go back to those of CONNECTED, not
    // to those of the call before. The event carries "ws", the id of the workspace that the panel
    // shows.
    async reconnect(fields: Partial<HostedConnection>) {
      connection = { ...CONNECTED, ...fields };
      await act(async () => connections.emit("ws"));
    },
  };
}

test("files of a personal space that the service keeps aren't said to lie on this device", async () => {
  // There is no connection at all here, so what the panel says about the files has to come from
  // the personal binding alone.
  await openFiles(null, hostedBinding("mine", { visibility: "personal" }));
  expect(document.body.textContent).toContain("Private · only you");
  expect(document.body.textContent).not.toContain("Private · this device");
});

test("a search waits for a pause, and begins with the first page", async () => {
  const { documents } = await openFiles(null);
  // Two steps of 40 lead from 1–40 to 81–85, so the search starts well away from the first page.
  press("Next");
  await rest();
  press("Next");
  await rest();
  expect(screen.getByText("81–85 / 85")).toBeTruthy();
  // Forgets the calls made while paging but keeps the implementation, so the count below covers
  // the search alone.
  documents.mockClear();

  // The gaps of 100 ms are shorter than the pause that the search waits for. "f" and "fe" are
  // never sent, and "fer" goes out once, with the offset back at 0.
  for (const text of ["f", "fe", "fer"]) {
    search(text);
    await rest(100);
  }
  await rest();
  expect(documents).toHaveBeenCalledExactlyOnceWith("ws", { search: "fer", offset: 0, limit: 40 });
  expect(screen.getByText("1–40 / 85")).toBeTruthy();
  // One by its name, the other by what stands in it.
  fireEvent.change(screen.getByLabelText("Storage"), { target: { value: "private" } });
  expect(screen.getByRole("button", { name: "Ferry.txt" })).toBeTruthy();
  expect(screen.getByRole("button", { name: "scan.png" })).toBeTruthy();
});

test("an open file outlasts an outage, but not the access to it", async () => {
  const { reconnect } = await openFiles(CONNECTED);
  fireEvent.change(screen.getByLabelText("Storage"), { target: { value: "private" } });
  press("Ferry.txt");
  await rest();
  expect(screen.getByText("To Madalena at noon")).toBeTruthy();
  // While the service is offline the text stays on the screen. Once access is removed, both the
  // open text and the file's entry in the list must go.
  await reconnect({ availability: "offline" });
  await rest();
  expect(screen.getByText("To Madalena at noon")).toBeTruthy();
  await reconnect({ availability: "access-removed" });
  expect(screen.queryByText("To Madalena at noon")).toBeNull();
  expect(screen.queryByRole("button", { name: "Ferry.txt" })).toBeNull();
});

test("who is on a last page that has gone sees the one before it", async () => {
  const { documents, reconnect } = await openFiles(CONNECTED);
  press("Next");
  await rest();
  // Only 40 documents are left, so the second page, at offset 40, is empty and the first has
  // "left". The panel has to step back by itself.
  documents.mockImplementation(async (_id, { offset = 0 }) =>
    ok({ items: offset === 0 ? [documentOf("left")] : [], total: 40 }),
  );
  await reconnect({});
  // Two pauses leave time for the empty answer and then for the request for the page before it.
  await rest();
  await rest();
  expect(screen.getByText("left.pdf")).toBeTruthy();
});

test("an original that is being fetched isn't asked for again", async () => {
  await openFiles(null);
  // The promise never settles, so the first request is still under way at the second click.
  const open = vi.fn(() => new Promise(() => {}));
  // Has to follow openFiles, which puts the stubbed bridge in place.
  Object.assign(oruDesktop.content, { open });
  fireEvent.change(screen.getByLabelText("Storage"), { target: { value: "private" } });
  press("Ferry.txt");
  await rest();
  press("Show in folder");
  press("Show in folder");
  expect(open).toHaveBeenCalledTimes(1);
});
