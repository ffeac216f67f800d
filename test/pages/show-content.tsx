/*
 * Runs parts of a content panel in tests against a real content store instead of prepared replies.
 * contentBridge has to be called first, because it installs the global bridge that the panel reads
 * from and sends its commands to. showContent then draws the part with the hook's state, and a
 * command goes through the snapshot store and the bridge to the store on disk. A change made
 * behind the page's back reaches it through notice().
 */
import { createSnapshotStore } from "@renderer/pages/snapshot-store";
import { useAppStore } from "@renderer/store/app-store";
import type { ContentCommand } from "@shared/content/content-command";
import type { ContentLibrary, ContentSnapshot } from "@shared/content/types";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { createEmitter } from "@shared/util/emitter";
import { createStore } from "@test/support/content-store";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, waitFor } from "@testing-library/react";
import { type ReactNode, useEffect, useState } from "react";
import { onTestFinished, vi } from "vitest";
import { useStore } from "zustand";

/**
 * Turns what the store throws into a failed result with the error's code. The value is cloned, so
 * a page can't alter the store's own objects.
 */
function reply<Value>(ask: () => Value): IpcResult<Value> {
  try {
    return { ok: true, value: structuredClone(ask()) };
  } catch (error) {
    return { ok: false, error: (error as { code: string }).code };
  }
}

/** A real store of the workspace "w" on disk, behind the bridge of a page. */
export function contentBridge(starter?: ContentSnapshot["starter"]) {
  const content = createStore(starter);
  const { store } = content;
  const changed = createEmitter<[string]>();

  function library(): ContentLibrary {
    const { contentWorkspaceId, pages, items } = store.snapshot();
    const entry = { id: "w", name: "Harbour", personal: false, status: "ready" as const };
    return {
      migration: { imported: 0, pending: [], error: null },
      workspaces: [{ ...entry, contentWorkspaceId, pages, files: items }],
    };
  }

  // The workspace id is ignored, as there is one store. The mocks let a test count calls or
  // replace a reply.
  const bridge = {
    get: vi.fn(async (_id: string) => reply(() => store.snapshot())),
    command: vi.fn(async (_id: string, command: ContentCommand) => reply(() => store.command(command))),
    read: vi.fn(async (_id: string, id: string, revision?: number) => reply(() => store.read(id, revision))),
    history: vi.fn(async (_id: string, id: string) => reply(() => store.history(id))),
    library: vi.fn(async () => reply(library)),
    onChanged: changed.on,
  };
  const disconnected = async () => ({ ok: false, error: "disconnected" });
  vi.stubGlobal("oruDesktop", {
    system: { platform: "linux" },
    content: bridge,
    zol: { model: disconnected, record: disconnected, onChanged: () => () => {} },
  });
  // The second argument replaces the whole state instead of merging, so nothing is left from an
  // earlier test.
  useAppStore.setState(useAppStore.getInitialState(), true);
  // Binds to the running test, so contentBridge has to be called inside one.
  onTestFinished(cleanup);
  return {
    ...content,
    bridge,
    /** Lets the store look at its files, as it does every few seconds, and tells the page. */
    async notice() {
      store.tick();
      await act(async () => changed.emit("w"));
    },
  };
}

type Content = ReturnType<typeof useContent> & { snapshot: ContentSnapshot };

function useContent() {
  // Made in the initializer so that the panel keeps one store over all its renders.
  const [{ store, run, inTurn, follow }] = useState(() => createSnapshotStore("w", null));
  // Returns what follow() gives back, so that following stops when the panel goes.
  useEffect(() => follow(), [follow]);
  const command = (change: ContentCommand) => run(() => oruDesktop.content.command("w", change));
  return { ...useStore(store), canWrite: true, command, run, inTurn };
}

/** Draws a part of a content panel, with all that the panel hands to it. */
export async function showContent(draw: (content: Content) => ReactNode) {
  function Panel() {
    const { snapshot, ...content } = useContent();
    return snapshot && <main>{draw({ snapshot, ...content })}</main>;
  }
  const { container } = renderWithTexts(<Panel />);
  // The main element exists only once a snapshot has been read, so callers can look for their
  // content right away.
  await waitFor(() => {
    if (!container.querySelector("main")) throw new Error("The store is still loading");
  });
}
